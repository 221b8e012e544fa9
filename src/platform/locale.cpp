/*
 * Turns numbers, dates, names and calendar words into the forms of a locale, with Qt's locale and
 * Unicode data, and hands them back as standard strings. The functions keep no state; those that
 * depend on the user's settings ask for the system locale at each call.
 */
#include "platform/locale.h"

#include <algorithm>
#include <utility>

#include <QDateTime>
#include <QLocale>

#include "platform/qt/qt_text.h"

namespace platform {
namespace {

char SingleCharacterOr(const QString& text, char fallback) {
  // A separator that is longer or not ASCII, such as a no-break space between thousands, gives way
  // to the fallback.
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

std::string WithPlainDigits(std::string_view number) {
  constexpr char32_t kOtherDecimalSigns[] = {U'\u066b', U'\uff0e', U'\uff0c'};
  std::u32string plain = QString::fromUtf8(number.data(), qsizetype(number.size())).toStdU32String();
  for (char32_t& character : plain) {
    // An Arabic-Indic three, for example, has the digit value 3 and becomes '3'.
    if (QChar::isDigit(character)) character = char32_t('0' + QChar::digitValue(character));
    if (std::ranges::count(kOtherDecimalSigns, character))
      character = char32_t(GetNumberSeparators().decimal);
  }
  return QString::fromStdU32String(plain).toStdString();
}

std::string DateText(std::filesystem::file_time_type time) {
  // The file clock may count from another epoch than the system clock, so the time is converted
  // before its milliseconds go to Qt.
  const auto sinceEpoch = std::chrono::file_clock::to_sys(time).time_since_epoch();
  const qint64 milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(sinceEpoch).count();
  return QLocale::system()
      .toString(QDateTime::fromMSecsSinceEpoch(milliseconds), QStringLiteral("d MMM yyyy"))
      .toStdString();
}

std::string SortKey(std::string_view name) {
  constexpr qsizetype kDigits = 20;
  // Compatibility decomposition splits an accented letter into its base and a mark; the loop then
  // drops the mark.
  const QString text = ToQString(name).normalized(QString::NormalizationForm_KD).toCaseFolded();
  QString key;
  QString number;
  // The null character added at the end makes the loop write out a number that ends the name.
  for (const QChar character : text + QChar()) {
    if (character.isDigit()) {
      number += character;
      continue;
    }
    // Padding makes text order match number order: 2 becomes nineteen zeros and a 2, which sorts
    // before eighteen zeros and 10. Longer numbers stay whole.
    if (!number.isEmpty()) key += std::exchange(number, {}).rightJustified(kDigits, '0');
    // The dot comes first, so that a name stands before those that only add to it.
    if (!character.isMark()) key += character == '.' ? QChar() : character;
  }
  return key.toStdString();
}

bool IsMetricMeasure() {
  // The British imperial system counts as metric here; only the American one does not.
  return QLocale::system().measurementSystem() != QLocale::ImperialUSSystem;
}

CalendarNames CalendarNamesIn(std::string_view locale) {
  const QLocale named(QString::fromLatin1(locale.data(), qsizetype(locale.size())));
  CalendarNames names;
  for (int month = 0; month < 12; ++month)
    names.months[month] = named.standaloneMonthName(month + 1).toStdString();
  for (int day = Qt::Monday; day <= Qt::Sunday; ++day) {
    // Qt counts Monday as 1 and Sunday as 7, so the remainder puts Sunday at index 0.
    names.shortDays[day % 7] = named.standaloneDayName(day, QLocale::ShortFormat).toStdString();
    names.dayLetters[day % 7] = named.standaloneDayName(day, QLocale::NarrowFormat).toStdString();
  }
  return names;
}

}  // namespace platform
