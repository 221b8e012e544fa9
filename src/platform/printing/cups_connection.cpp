#include "platform/printing/cups_connection.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

constexpr int kMillisecondsToConnect = 3000;
constexpr double kSecondsBetweenLooks = 0.2;

Paper PaperOf(const cups_size_t& size) {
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
  const auto waitsOn = [](http_t*, void* self) -> int {
    return static_cast<CupsConnection*>(self)->WaitsOn();
  };
  if (http_) CUPS_CALL(httpSetTimeout)(http_, kSecondsBetweenLooks, waitsOn, this);
}

bool CupsConnection::WaitsOn() {
  if (std::chrono::steady_clock::now() - lastProgress_ > patience_ || (isAbandoned_ && isAbandoned_()))
    hasGivenUp_ = true;
  return !hasGivenUp_;
}

bool CupsConnection::Answers() {
  ipp_t* response = CUPS_CALL(cupsDoRequest)(http_, CUPS_CALL(ippNewRequest)(IPP_OP_CUPS_GET_DEFAULT), "/");
  const bool answers = response != nullptr;
  CUPS_CALL(ippDelete)(response);
  NoteProgress();
  return answers;
}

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

std::vector<Paper> CupsQueue::Papers() const {
  std::vector<Paper> papers;
  for (const cups_size_t& size : Sizes()) papers.push_back(PaperOf(size));
  if (cups_size_t usual;
      CUPS_CALL(cupsGetDestMediaDefault)(http_, destination_, info_, CUPS_MEDIA_FLAGS_DEFAULT, &usual))
    std::ranges::stable_partition(papers, [&](const Paper& paper) { return paper == PaperOf(usual); });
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
    if (PaperOf(size) == paper)
      return CUPS_CALL(cupsAddDestMediaOptions)(http_, destination_, info_, CUPS_MEDIA_FLAGS_DEFAULT, &size,
                                                count, options);
  }
  const std::string bySize = "{media-size={x-dimension=" + std::to_string(paper.size.h) +
                             " y-dimension=" + std::to_string(paper.size.v) + "}}";
  return CUPS_CALL(cupsAddOption)("media-col", bySize.c_str(), count, options);
}

}  // namespace platform
