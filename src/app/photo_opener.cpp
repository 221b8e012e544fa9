/*
 * Answers for a base that cannot open anything: a path raises kErrUnknownFormat, a source brings a
 * notice.
 */
#include "app/photo_opener.h"

#include "codes/app.h"
#include "foundation/core/failure.h"
#include "framework/windows/alert.h"

void PhotoOpener::OpenPath(const std::filesystem::path& /*path*/) {
  RaiseFailure(kErrUnknownFormat);
}

void PhotoOpener::Acquire(const std::string& source) {
  AlertNotice(kAlertNoSuchSource, {source});
}
