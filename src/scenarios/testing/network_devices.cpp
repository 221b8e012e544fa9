/*
 * Runs a virtual printer and a virtual scanner as child processes, and holds each constructor back
 * until its device can be used. The printer gets a bus, a free port and a queue, and a small shell
 * script keeps its jobs in the object's folder. The scanner is a Python script that is given the
 * path of the configuration to fill in. If a process ends during the wait, its error output
 * becomes an exception.
 */
#include "scenarios/testing/network_devices.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <functional>
#include <stdexcept>
#include <thread>

namespace {

struct Need {
  const char* file;
  const char* package;
};

std::string FirstMissing(std::initializer_list<Need> needs) {
  for (const auto& [file, package] : needs) {
    if (!std::filesystem::exists(file)) return std::string("this needs the package ") + package;
  }
  return "";
}

// There is no time limit here: the loop ends when isReady() holds or the process is gone.
void WaitFor(ProgramProcess& process, const std::function<bool()>& isReady) {
  while (!isReady()) {
    if (process.HasEnded()) throw std::runtime_error("it has ended: " + process.ErrorOutput());
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
}

// Nobody else gets it so soon.
std::string FreePort() {
  // The port is left at 0, which lets the system choose one; getsockname() then reads it back.
  sockaddr_in address = {.sin_family = AF_INET};
  socklen_t size = sizeof address;
  const int descriptor = socket(AF_INET, SOCK_STREAM, 0);
  auto* any = reinterpret_cast<sockaddr*>(&address);
  const bool isFound = bind(descriptor, any, size) == 0 && getsockname(descriptor, any, &size) == 0;
  close(descriptor);
  if (!isFound) throw std::runtime_error("no free port");
  // The port is in network byte order: without ntohs(), 8080 (0x1F90) would read as 36895 (0x901F)
  // on a little-endian machine.
  return std::to_string(ntohs(address.sin_port));
}

// With a folder and a port. The printer looks for other devices on a system bus, and ends without one.
constexpr const char* kStartPrinter =
    "until [ -e \"$0/bus\" ]; do sleep 0.01; done\n"
    "exec env DBUS_SYSTEM_BUS_ADDRESS=\"unix:path=$0/bus\" /usr/sbin/ippeveprinter -2 -r off -p $1 "
    "-f application/pdf -d \"$0\" -c \"$0/keep\" 'Home printer'";

// It is run for each job, with the name of its file.
constexpr const char* kKeepJob =
    "#!/bin/sh\n"
    "cd \"${0%/*}\"\n"
    "echo \"$IPP_SIDES\" >$IPP_JOB_ID.sides\n"
    "cp \"$1\" $IPP_JOB_ID.part && mv $IPP_JOB_ID.part $IPP_JOB_ID\n";

bool SetUpQueue(const std::string& options) {
  return ProgramProcess({"-c", "/usr/sbin/lpadmin -p Driverless " + options}, "/bin/sh").WaitForExit() == 0;
}

}  // namespace

std::string DriverlessPrinter::Missing() {
  return FirstMissing({{"/usr/sbin/ippeveprinter", "cups-ipp-utils"},
                       {"/usr/bin/dbus-daemon", "dbus-daemon"},
                       {"/usr/share/cups/mime/mime.convs", "cups-core-drivers"}});
}

// The bus and the printer are started one right after the other; the printer's shell waits for the
// bus's socket to appear in the folder.
DriverlessPrinter::DriverlessPrinter()
    : port_(FreePort()),
      bus_({"--session", "--nofork", "--address=unix:path=" + (folder_ / "bus").string()},
           "/usr/bin/dbus-daemon"),
      printer_({"-c", kStartPrinter, folder_.Path(), port_}, "/bin/sh") {
  std::ofstream(folder_ / "keep") << kKeepJob;
  std::filesystem::permissions(folder_ / "keep", std::filesystem::perms::owner_all);
  // With "everywhere", lpadmin asks the printer what it can do and fails until that answers, so
  // the set-up is repeated until it works.
  WaitFor(printer_, [&] {
    return SetUpQueue("-E -m everywhere -v ipp://localhost:" + port_ + "/ipp/print") &&
           SetUpQueue("-o sides=two-sided-long-edge");
  });
}

// kKeepJob writes the sides before it renames the job into place, so they are there once JobFile()
// exists. Before that the answer may be empty.
std::string DriverlessPrinter::SidesOfJob(int job) const {
  std::string sides;
  std::ifstream(JobFile(job) += ".sides") >> sides;
  return sides;
}

std::string NetworkScanner::Missing() {
  return FirstMissing({{"/etc/sane.d/airscan.conf", "sane-airscan"}});
}

NetworkScanner::NetworkScanner(const std::filesystem::path& home, const std::filesystem::path& page)
    : process_({"-B", SOURCE_FOLDER "/scenarios/testing/escl_scanner.py", page, home / "airscan.conf"},
               "/usr/bin/python3") {
  std::ofstream(home / "dll.conf") << "airscan\n";
  // peek() gives EOF for a missing file as well as for an empty one.
  WaitFor(process_, [&] { return std::ifstream(home / "airscan.conf").peek() != EOF; });
}
