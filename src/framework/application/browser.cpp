#include "framework/application/browser.h"

#include "codes/framework.h"
#include "core/failure.h"
#include "framework/windows/alert.h"
#include "platform/desktop.h"

void OpenInBrowser(const std::string& address) {
  if (!address.starts_with("https://") && !address.starts_with("http://")) FailProgramError();
  if (!platform::OpenWebAddress(address)) AlertNotice(kAlertNoBrowser, {address});
}
