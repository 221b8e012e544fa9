/*
 * Joins two photo commands to the mail sender. Each posts SendByMail, which makes sure of a mail
 * program, writes the attachment, tells the user what comes next and then opens the message. A
 * failure or a refusal on the way ends it before the message opens.
 */
#include "exchange/mail/mail_commands.h"

#include "codes/exchange/mail.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/view/photo_commands.h"
#include "exchange/mail/attachments.h"
#include "exchange/mail/mail_sender.h"
#include "foundation/text/text.h"
#include "framework/events/command.h"
#include "framework/windows/alert.h"

namespace {

void SendByMail(TMailSender& mail, TImageDocument& photo) {
  if (!mail.WaitWhetherMailIsAvailable()) RefuseWithNotice(kAlertNoMail);
  const std::filesystem::path attachment = WriteAttachment(photo);
  // It comes first, because the mail program's window would cover it. Some of them pass over the attachment
  // without a word.
  if (AlertWithAnswer(kAlertMailOpensNext, {MakeValidUtf8(attachment.string())}) != kAnswerYes)
    RaiseFailure(kErrSilent);
  mail.Send(attachment);
}

}  // namespace

void InstallMail(Features& features) {
  auto& mail = features.Shared<TMailSender>();
  const auto send = [&mail](const ViewMenuState& state) {
    PostAction(&state.document, [&mail, &photo = state.document] { SendByMail(mail, photo); });
  };
  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(
      kCmdSendByMail, [&mail](const ViewMenuState&) { return mail.IsMailAvailable(); }, send);
  // Stays enabled while the answer is still out; SendByMail waits for it, and gives the notice if
  // there is no mail program.
  commands.Add(kCmdAttachToMail, kAlways, send);
  features.AtStart(RemoveOldAttachments);
}
