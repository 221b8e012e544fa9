/*
 * Wraps libcups calls with a limit on how long they wait. A connection gives libcups a callback
 * that decides at each short timeout whether to wait on; a queue is looked up over that connection
 * and then tells its options, papers and device. The queue borrows the connection's handle, so the
 * connection must outlive it, and apart from `Exists` its methods need a queue that exists.
 */
#include "platform/printing/cups_connection.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

constexpr int kMillisecondsToConnect = 3000;
constexpr double kSecondsBetweenLooks = 0.2;
constexpr double kSecondsForDevice = 2;

Paper PaperOf(const cups_size_t& size) {
  // Both sides count in hundredths of a millimetre, but here the vertical comes first: A4, 21000
  // wide and 29700 long, becomes {29700, 21000}.
  return {{size.length, size.width}, {size.top, size.left, size.bottom, size.right}};
}

}  // namespace

CupsConnection::CupsConnection(std::chrono::seconds patience, std::function<bool()> isAbandoned)
    : patience_(patience),
      isAbandoned_(std::move(isAbandoned)),
      http_(CUPS_CALL(httpConnect2)(CUPS_CALL(cupsServer)(), CUPS_CALL(ippPort)(), nullptr, AF_UNSPEC,
                                    CUPS_CALL(cupsEncryption)(), 1, kMillisecondsToConnect, nullptr)) {
  NoteProgress();
  // The library would ask on a terminal that nobody sees.
  CUPS_CALL(cupsSetPasswordCB2)
  ([](const char*, http_t*, const char*, const char*, void*) -> const char* { return nullptr; }, nullptr);
  // libcups keeps `this` for the callback, so the object must stay in place while the connection
  // is open.
  const auto waitsOn = [](http_t*, void* self) -> int {
    return static_cast<CupsConnection*>(self)->WaitsOn();
  };
  if (http_) CUPS_CALL(httpSetTimeout)(http_, kSecondsBetweenLooks, waitsOn, this);
}

bool CupsConnection::WaitsOn() {
  // Asked about every 0.2 seconds while a call is stuck. With a patience of 3 seconds that is some
  // 15 looks before it gives up, unless `isAbandoned_` ends it sooner.
  if (std::chrono::steady_clock::now() - lastProgress_ > patience_ || (isAbandoned_ && isAbandoned_()))
    hasGivenUp_ = true;
  // Zero makes the waiting call fail. Having given up is never taken back, so later waits on this
  // connection end at their first timeout.
  return !hasGivenUp_;
}

bool CupsConnection::Answers() {
  ipp_t* response = CUPS_CALL(cupsDoRequest)(http_, CUPS_CALL(ippNewRequest)(IPP_OP_CUPS_GET_DEFAULT), "/");
  const bool answers = response != nullptr;
  CUPS_CALL(ippDelete)(response);
  NoteProgress();
  return answers;
}

// The handle is tested first because libcups takes a null connection for its default one, which
// would lack the timeout set above. Asking `Answers` next spares further lookups at a silent
// service.
CupsQueue::CupsQueue(CupsConnection& connection, const std::string& name)
    : http_(connection.Get()),
      destination_(http_ && connection.Answers() ? CUPS_CALL(cupsGetNamedDest)(http_, name.c_str(), nullptr)
                                                 : nullptr),
      info_(destination_ ? CUPS_CALL(cupsCopyDestInfo)(http_, destination_) : nullptr) {}

CupsQueue::~CupsQueue() {
  CUPS_CALL(cupsFreeDestInfo)(info_);
  if (destination_) CUPS_CALL(cupsFreeDests)(1, destination_);
}

std::vector<cups_size_t> CupsQueue::Sizes() const {
  std::vector<cups_size_t> sizes;
  cups_size_t size;
  for (int i = 0;
       CUPS_CALL(cupsGetDestMediaByIndex)(http_, destination_, info_, i, CUPS_MEDIA_FLAGS_DEFAULT, &size);
       ++i)
    sizes.push_back(size);
  return sizes;
}

std::string CupsQueue::Fact(const char* name) const {
  const char* fact = CUPS_CALL(cupsGetOption)(name, destination_->num_options, destination_->options);
  return fact ? fact : "";
}

bool CupsQueue::HasReachableDevice() const {
  const std::string server = CUPS_CALL(cupsServer)();
  // Both the ipp and ipps schemes match, and so do discovered printers whose address holds a
  // service name such as "._ipp._tcp".
  const std::string device = Fact("device-uri");
  // Another computer's printers may be out of reach from here.
  return (server.starts_with('/') || server == "localhost") &&
         (device.starts_with("ipp") || device.find("._ipp") != device.npos);
}

ipp_t* CupsQueue::AskDevice(std::vector<const char*> attributes) const {
  char path[1024];
  // Two seconds to connect, and below two seconds for each silent wait; `path` receives the
  // printer's resource, which the request needs twice.
  http_t* device =
      CUPS_CALL(cupsConnectDest)(destination_, CUPS_DEST_FLAGS_DEVICE, int(kSecondsForDevice * 1000), nullptr,
                                 path, sizeof path, nullptr, nullptr);
  if (!device) return nullptr;
  CUPS_CALL(httpSetTimeout)(device, kSecondsForDevice, nullptr, nullptr);
  char host[256];
  char address[2048];
  CUPS_CALL(httpAssembleURI)
  (HTTP_URI_CODING_ALL, address, sizeof address, "ipp", nullptr,
   CUPS_CALL(httpGetHostname)(device, host, sizeof host),
   CUPS_CALL(httpAddrPort)(CUPS_CALL(httpGetAddress)(device)), path);
  ipp_t* question = CUPS_CALL(ippNewRequest)(IPP_OP_GET_PRINTER_ATTRIBUTES);
  CUPS_CALL(ippAddString)(question, IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr, address);
  CUPS_CALL(ippAddStrings)
  (question, IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes", int(attributes.size()), nullptr,
   attributes.data());
  // cupsDoRequest frees the question, so only the answer is left to own.
  ipp_t* answer = CUPS_CALL(cupsDoRequest)(device, question, path);
  CUPS_CALL(httpClose)(device);
  return answer;
}

std::optional<cups_size_t> CupsQueue::DefaultSize() const {
  // What the user has set up for the queue, or else the printer's own.
  std::string name = Fact("media");
  if (const char* own = CUPS_CALL(ippGetString)(Default("media"), 0, nullptr); own && name.empty())
    name = own;
  cups_size_t size;
  // A name that the queue does not know falls through to the default that libcups finds.
  const bool isFound =
      (!name.empty() && CUPS_CALL(cupsGetDestMediaByName)(http_, destination_, info_, name.c_str(),
                                                          CUPS_MEDIA_FLAGS_DEFAULT, &size)) ||
      CUPS_CALL(cupsGetDestMediaDefault)(http_, destination_, info_, CUPS_MEDIA_FLAGS_DEFAULT, &size);
  return isFound ? std::optional(size) : std::nullopt;
}

std::vector<Paper> CupsQueue::Papers() const {
  std::vector<Paper> papers;
  if (const std::optional<cups_size_t> usual = DefaultSize()) papers.push_back(PaperOf(*usual));
  for (const cups_size_t& size : Sizes()) papers.push_back(PaperOf(size));
  return papers;
}

ipp_attribute_t* CupsQueue::Default(const char* option) const {
  return CUPS_CALL(cupsFindDestDefault)(http_, destination_, info_, option);
}

bool CupsQueue::Supports(const char* option, const char* value) const {
  return CUPS_CALL(cupsCheckDestSupported)(http_, destination_, info_, option, value);
}

int CupsQueue::AddPaperOption(const Paper& paper, int count, cups_option_t** options) const {
  for (cups_size_t& size : Sizes()) {
    // Compares margins as well as size, so a borderless sheet is not taken for the one with
    // margins.
    if (PaperOf(size) == paper)
      return CUPS_CALL(cupsAddDestMediaOptions)(http_, destination_, info_, CUPS_MEDIA_FLAGS_DEFAULT, &size,
                                                count, options);
  }
  // A size that is not listed is asked for by its dimensions alone: A4 gives x-dimension=21000
  // y-dimension=29700, and the margins are not passed on.
  const std::string bySize = "{media-size={x-dimension=" + std::to_string(paper.size.h) +
                             " y-dimension=" + std::to_string(paper.size.v) + "}}";
  return CUPS_CALL(cupsAddOption)("media-col", bySize.c_str(), count, options);
}

}  // namespace platform
