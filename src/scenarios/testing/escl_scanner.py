"""A flatbed scanner on the network: escl_scanner.py PAGE.JPG AIRSCAN.CONF

Every scan is that page, of 8.5 by 11.69 inches at 100 pixels an inch. Where drivers find it is written into the second
file, once it listens.
"""

import http.server
import sys

CAPABILITIES = """<?xml version="1.0" encoding="UTF-8"?>
<scan:ScannerCapabilities xmlns:pwg="http://www.pwg.org/schemas/2010/12/sm"
    xmlns:scan="http://schemas.hp.com/imaging/escl/2011/05/03">
  <pwg:Version>2.63</pwg:Version>
  <pwg:MakeAndModel>Acme Scan 5</pwg:MakeAndModel>
  <scan:Platen><scan:PlatenInputCaps>
    <scan:MinWidth>16</scan:MinWidth><scan:MaxWidth>2550</scan:MaxWidth>
    <scan:MinHeight>16</scan:MinHeight><scan:MaxHeight>3507</scan:MaxHeight>
    <scan:SettingProfiles><scan:SettingProfile>
      <scan:ColorModes><scan:ColorMode>RGB24</scan:ColorMode></scan:ColorModes>
      <scan:DocumentFormats><pwg:DocumentFormat>image/jpeg</pwg:DocumentFormat></scan:DocumentFormats>
      <scan:SupportedResolutions><scan:DiscreteResolutions><scan:DiscreteResolution>
        <scan:XResolution>100</scan:XResolution><scan:YResolution>100</scan:YResolution>
      </scan:DiscreteResolution></scan:DiscreteResolutions></scan:SupportedResolutions>
    </scan:SettingProfile></scan:SettingProfiles>
  </scan:PlatenInputCaps></scan:Platen>
</scan:ScannerCapabilities>"""
STATUS = """<?xml version="1.0" encoding="UTF-8"?>
<scan:ScannerStatus xmlns:pwg="http://www.pwg.org/schemas/2010/12/sm"
    xmlns:scan="http://schemas.hp.com/imaging/escl/2011/05/03">
  <pwg:Version>2.63</pwg:Version><pwg:State>Idle</pwg:State>
</scan:ScannerStatus>"""


class Scanner(http.server.BaseHTTPRequestHandler):
    protocol_version = "HTTP/1.1"
    has_page = False

    def answer(self, code, body=b"", kind="text/xml", location=None):
        self.send_response(code)
        self.send_header("Content-Type", kind)
        self.send_header("Content-Length", str(len(body)))
        if location:
            self.send_header("Location", location)
        self.end_headers()
        self.wfile.write(body)

    def do_GET(self):
        if self.path.endswith("/ScannerCapabilities"):
            self.answer(200, CAPABILITIES.encode())
        elif self.path.endswith("/ScannerStatus"):
            self.answer(200, STATUS.encode())
        elif self.path.endswith("/NextDocument") and Scanner.has_page:
            Scanner.has_page = False
            self.answer(200, page, "image/jpeg")
        else:
            self.answer(404)

    def do_POST(self):
        self.rfile.read(int(self.headers["Content-Length"]))
        Scanner.has_page = True
        self.answer(201, location="/eSCL/ScanJobs/1")

    def do_DELETE(self):
        self.answer(200)

    def log_message(self, *_):
        pass


with open(sys.argv[1], "rb") as file:
    page = file.read()
server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Scanner)
with open(sys.argv[2], "w") as file:
    file.write(f'[devices]\n"Acme Scan 5" = http://127.0.0.1:{server.server_port}/eSCL/, eSCL\n')
    file.write("[options]\ndiscovery = disable\n")
server.serve_forever()
