/*
 * Connects the clipboard, drops, dragging out, mail and the export commands; the clipboard's part
 * is set up without Features.
 */
#include "exchange/install.h"

#include "exchange/export_commands.h"
#include "exchange/mail/mail_commands.h"
#include "exchange/transfer/clipboard_exchange.h"
#include "exchange/transfer/drag_out.h"
#include "exchange/transfer/drops.h"

void InstallExchange(Features& features) {
  InstallClipboardExchange();
  InstallDrops(features);
  InstallDragOut(features);
  InstallMail(features);
  InstallExportCommands(features);
}
