#include "platform/locale.h"

#include <QLocale>

namespace platform {
namespace {

char SingleCharacterOr(const QString& text, char fallback) {
  return text.size() == 1 && text[0].unicode() < 0x80 ? text[0].toLatin1() : fallback;
}

}  // namespace

NumberSeparators GetNumberSeparators() {
  const QLocale locale = QLocale::system();
  const char decimal = SingleCharacterOr(locale.decimalPoint(), '.');
  const bool commaIsTaken = decimal == ',';
  return {.decimal = decimal,
          .thousands = SingleCharacterOr(locale.groupSeparator(), commaIsTaken ? ' ' : ','),
          .list = commaIsTaken ? ';' : ','};
}

bool IsMetricMeasure() {
  return QLocale::system().measurementSystem() != QLocale::ImperialUSSystem;
}

}  // namespace platform
