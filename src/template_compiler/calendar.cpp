/*
 * Builds the files of a calendar design: layout, year label, day grids, names and previews for a
 * list of languages. CalendarDrawings takes the samples and guides out of the source once, and its
 * const methods then repeat them with other words at other places. BuildCalendar makes what is
 * alike for the languages first, then goes through them and lets those with the same first weekday
 * share their grids. The source is held by reference and must outlive the drawings.
 */
#include "template_compiler/calendar.h"

#include <algorithm>
#include <chrono>

#include "foundation/text/text.h"
#include "platform/locale.h"
#include "template_compiler/drawing_writer.h"

namespace template_compiler {
namespace {

// Weekdays count from Sunday as in std::chrono's C encoding, and the lists of day names are
// indexed by the same numbers.
constexpr int kSunday = 0;
constexpr int kMonday = 1;
constexpr int kDaysInWeek = 7;
// A month of 31 days that starts in the last column needs 37 cells, which reach into a sixth row.
constexpr int kMostWeeks = 6;
constexpr int kMonths = 12;
constexpr std::string_view kYearMark = "{year}";
// Previews show this June, or this whole year.
constexpr std::chrono::year_month kShownMonth = std::chrono::year(2027) / 6;

struct Language {
  std::string name;
  std::string_view locale;
  int firstDay;
};

// The place in this list gives a language the number of its Lang folder, so BuildCalendar and
// NameCalendarLanguages must both take it from here. The first language also serves for the proof
// and for the previews of ornaments. With letter paper, the weeks of Spanish and French start on
// Sunday and the English from Sunday moves to the front.
std::vector<Language> LanguagesOf(PaperRegion paper) {
  const bool isLetter = paper == PaperRegion::kLetter;
  const int usual = isLetter ? kSunday : kMonday;
  std::vector<Language> languages = {{"English, weeks from Monday", "en_US", kMonday},
                                     {"English, weeks from Sunday", "en_US", kSunday},
                                     {"Deutsch", "de_DE", kMonday},
                                     {"Español", "es_ES", usual},
                                     {"Français", "fr_FR", usual},
                                     {"Italiano", "it_IT", kMonday},
                                     {"Nederlands", "nl_NL", kMonday},
                                     {"Polski", "pl_PL", kMonday},
                                     {"Português", "pt_BR", kSunday}};
  if (isLetter) std::swap(languages[0], languages[1]);
  return languages;
}

// In capitals if the sample is, else with a capital first.
std::string WrittenLike(const std::string& sample, std::string name) {
  // An abbreviation loses its point: "janv." becomes "Janv", or "JANV" if the sample is in
  // capitals.
  if (name.ends_with('.')) name.pop_back();
  if (sample == UpperCase(sample)) return UpperCase(name);
  const std::string first = FirstCharacters(name, 1);
  // The first character may have several bytes, as the "ś" of "środa" does, so the rest begins
  // after its size and not after one byte.
  return UpperCase(first) + name.substr(first.size());
}

int DaysIn(std::chrono::year_month month) {
  return static_cast<int>(static_cast<unsigned>((month / std::chrono::last).day()));
}

int FirstWeekdayOf(std::chrono::year_month month) {
  return static_cast<int>(std::chrono::weekday(month / 1).c_encoding());
}

// The drawings of one half of a design. Its samples are those of the first cell of the first month.
class CalendarDrawings {
public:
  // The guides are mapped with toPage_ and looked up in source_, so those two members must stay
  // declared before the rectangles.
  CalendarDrawings(const Source& source, const Region& region)
      : sheet(SheetsFor(source, region).front()),
        isYear(source.Attribute("data-kind") == "Calendar/Year"),
        source_(source),
        toPage_(FitFace(source.faces.at("front"), sheet.panels.front().rect)),
        days_(GuideRect("data-days")),
        weekdays_(GuideRect("data-weekdays")),
        month_(GuideRect("data-month")) {
    for (const Item& item : source.items) samples_[item.sample].push_back(item.Mapped(toPage_));
    for (const char* needed : {"day", "weekday", "month"}) {
      if (!samples_.contains(needed))
        Refuse(source.where, "it needs a text with data-sample=\"" + std::string(needed) + "\"");
    }
    // A design without samples of its own for Sunday shows it like the other days. From here on,
    // the five names that Saying is called with are present.
    samples_.try_emplace("sunday", samples_.at("day"));
    samples_.try_emplace("weekday-sunday", samples_.at("weekday"));
    // Cells are optional: without such a sample the index makes an empty list and nothing is drawn
    // behind the numbers.
    for (const Item& item : samples_["cell"]) cell_.push_back(ShapeOf(item));
    // Day 1 lies at index 0. The numbers are shaped once here, since the grids repeat them many
    // times.
    for (int day = 1; day <= 31; ++day) {
      numbers_.push_back({Saying("day", std::to_string(day)), Saying("sunday", std::to_string(day))});
    }
    PlaceMonths();
    SplitOffYear();
  }

  // `length` days, of a month or a year, of which the first is that weekday.
  std::string Grid(int length, int weekday, int firstDay) const {
    DrawingWriter writer(sheet.size);
    // The two years stand for the lengths of their months alone: 2000 has a 29th of February, 2001
    // has not.
    const std::chrono::year likeYear(length == 366 ? 2000 : 2001);
    // The added week keeps the remainder from being negative. With weeks from Monday, a Tuesday
    // gives (2 - 1 + 7) % 7 = 1 and a Sunday 6.
    int column = (weekday - firstDay + kDaysInWeek) % kDaysInWeek;
    for (int month = 1; const RealPoint offset : monthOffsets_) {
      const int days = isYear ? DaysIn(likeYear / month++) : length;
      WriteDays(writer, offset, days, column, firstDay);
      // The next month begins in the column after the last day: after 31 days from column 1 that
      // is 32 % 7 = 4. A month design has one offset and ends here.
      column = (column + days) % kDaysInWeek;
    }
    return writer.Text();
  }

  std::string MonthName(const platform::CalendarNames& names, int month) const {
    DrawingWriter writer(sheet.size);
    WriteMonthName(writer, names.months[month], {});
    return writer.Text();
  }

  // For a year, with the names of the months.
  std::string Weekdays(const platform::CalendarNames& names, int firstDay) const {
    DrawingWriter writer(sheet.size);
    const auto heads = Heads(names, firstDay);
    for (int month = 0; const RealPoint offset : monthOffsets_) {
      if (isYear) WriteMonthName(writer, names.months[month++], offset);
      for (int column = 0; column < kDaysInWeek; ++column) {
        // The heads are shaped at the place of the first column, so a column adds its share of the
        // width and the month its offset.
        for (const ArtworkShape& shape : heads[column])
          writer.PaintAgain(shape, offset + RealPoint{0, column * weekdays_.Width() / kDaysInWeek});
      }
    }
    return writer.Text();
  }

  std::string Draw(const Language& language, Picture picture, std::string_view ornament = {}) const {
    const platform::CalendarNames names = platform::CalendarNamesIn(language.locale);
    // June 2027 begins on a Tuesday, which is 2, and the year on a Friday, which is 5. The 365
    // below holds because 2027 is no leap year.
    const int weekday = FirstWeekdayOf(isYear ? kShownMonth.year() / 1 : kShownMonth);
    std::vector<std::string> files = {Grid(isYear ? 365 : DaysIn(kShownMonth), weekday, language.firstDay),
                                      Weekdays(names, language.firstDay)};
    if (!isYear) files.push_back(MonthName(names, static_cast<unsigned>(kShownMonth.month()) - 1));
    if (!ornament.empty()) files.emplace_back(ornament);
    // The views point into the strings of `files`, which must stay unchanged until the preview is
    // drawn.
    return DrawPreview(layout, sheet, picture, std::vector<std::string_view>(files.begin(), files.end()));
  }

  const Sheet sheet;
  const bool isYear;
  Page layout;
  std::string yearLabel;

private:
  using Shapes = std::vector<ArtworkShape>;

  RealRect GuideRect(const std::string& mark) const {
    const auto guide = source_.guides.find(mark);
    // Relies on Refuse not returning, as the iterator is used right after it.
    if (guide == source_.guides.end()) Refuse(source_.where, "it needs a rectangle with " + mark);
    return Mapped(guide->second.rect, toPage_);
  }

  void PlaceMonths() {
    // One month lies where the samples do, so its offset is zero.
    if (!isYear) return monthOffsets_.push_back({});
    const RealRect all = GuideRect("data-months");
    const auto across = static_cast<int>(ParseLong(source_.guides.at("data-months").value));
    if (across < 1 || kMonths % across != 0)
      Refuse(source_.where, "data-months says how many stand side by side: 2, 3, 4 or 6");
    // The months fill row after row. With three side by side there are four rows, and May, number
    // 4, gets row 4 / 3 = 1 and column 4 % 3 = 1: a quarter of the height down and a third of the
    // width across. The division by `across` must come first and stay whole. Points name the
    // vertical part first.
    for (int month = 0; month < kMonths; ++month)
      monthOffsets_.push_back(
          {month / across * all.Height() * across / kMonths, month % across * all.Width() / across});
  }

  void SplitOffYear() {
    // Works on a copy, because the source is const and the year must be missing from the layout.
    // The label is drawn before it is erased, which ends the iterator, and the page is composed
    // after that. If several texts carry the mark, the first is taken and the others stay in the
    // layout.
    Source rest = source_;
    const auto label = std::ranges::find_if(rest.items, [](const Item& item) {
      const auto* words = std::get_if<Words>(&item.what);
      return words && words->isEditable && words->text.find(kYearMark) != std::string::npos;
    });
    if (label == rest.items.end()) Refuse(source_.where, "it needs a text that says {year}");
    DrawingWriter writer(sheet.size);
    writer.AddEditable(std::get<Words>(label->Mapped(toPage_).what));
    yearLabel = writer.Text();
    rest.items.erase(label);
    layout = ComposePage(rest, sheet);
  }

  // The shapes of a sample, with other words, which shrink by that factor.
  Shapes Saying(const std::string& sample, const std::string& text, double shrink = 1) const {
    Shapes shapes;
    // The item is a copy, so the sample keeps its own words for the next call. Shapes that aren't
    // text pass through unchanged, and if a sample has several texts they all get the same words.
    for (Item item : samples_.at(sample)) {
      if (auto* words = std::get_if<Words>(&item.what)) {
        words->text = text;
        words->fromEms = AffineMatrix::Scaling({shrink, shrink}).Concat(words->fromEms);
      }
      shapes.push_back(ShapeOf(item));
    }
    return shapes;
  }

  // A name can be marked on a drawing without text, which the constructor doesn't notice, so that
  // case is refused here.
  const Words& WordsOf(const std::string& sample) const {
    for (const Item& item : samples_.at(sample)) {
      if (const auto* words = std::get_if<Words>(&item.what)) return *words;
    }
    Refuse(source_.where, "the sample '" + sample + "' needs a text");
  }

  static double ShrinkToFit(Words words, const std::string& text, double width) {
    words.text = text;
    // The factor makes text smaller but not larger: 120 wide in a room of 90 gives 0.75, and 60
    // wide gives 1.
    return std::min(1.0, width / words.Width());
  }

  void WriteMonthName(DrawingWriter& writer, const std::string& name, RealPoint offset) const {
    const Words& sample = WordsOf("month");
    const std::string text = WrittenLike(sample.text, name);
    // The name is measured as it will be written, capitals included, against the guide for the
    // month.
    for (ArtworkShape& shape : Saying("month", text, ShrinkToFit(sample, text, month_.Width()))) {
      shape.outline = Mapped(shape.outline, AffineMatrix::Translation(offset));
      writer.Paint(shape);
    }
  }

  std::array<Shapes, kDaysInWeek> Heads(const platform::CalendarNames& names, int firstDay) const {
    constexpr double kFullestColumn = 0.9;
    const Words& sample = WordsOf("weekday");
    // A sample of one character asks for the letters of the days, a longer one for their short
    // names.
    auto texts = CountCharacters(sample.text) == 1 ? names.dayLetters : names.shortDays;
    double shrink = 1;
    for (std::string& text : texts) {
      text = WrittenLike(sample.text, text);
      // The smallest factor counts for all seven, so the heads have one size. In a row 700 wide a
      // column is 100 and a name may take 90; if the widest takes 100, they all shrink to 0.9.
      shrink = std::min(shrink, ShrinkToFit(sample, text, kFullestColumn * weekdays_.Width() / kDaysInWeek));
    }
    std::array<Shapes, kDaysInWeek> heads;
    // Texts go by weekday and heads by column. With weeks from Monday the days run 1 to 6 and then
    // 0, so Sunday's sample lands in the last column.
    for (int day = firstDay; Shapes & head : heads) {
      head = Saying(day == kSunday ? "weekday-sunday" : "weekday", texts[day], shrink);
      day = (day + 1) % kDaysInWeek;
    }
    return heads;
  }

  void WriteDays(DrawingWriter& writer, RealPoint offset, int days, int firstColumn, int firstDay) const {
    // Rounds up to full weeks: 30 days from column 1 give 37 / 7 = 5 rows, and 28 days from column
    // 0 give 34 / 7 = 4.
    const int weeks = (firstColumn + days + kDaysInWeek - 1) / kDaysInWeek;
    // A month alone spreads the weeks it has over the whole height. In a year the rows are as high
    // as for six weeks, so that the months match.
    const RealPoint pitch = {days_.Height() / (isYear ? kMostWeeks : weeks), days_.Width() / kDaysInWeek};
    for (int cell = 0; cell < weeks * kDaysInWeek; ++cell) {
      const RealPoint place = offset + RealPoint{cell / kDaysInWeek * pitch.v, cell % kDaysInWeek * pitch.h};
      // The cell comes before its number, which lies on top, and is drawn for the blank days at
      // both ends as well.
      for (const ArtworkShape& shape : cell_) writer.PaintAgain(shape, place);
      const int day = cell - firstColumn;
      if (day < 0 || day >= days) continue;
      // With weeks from Monday, column 6 gives (6 + 1) % 7 = 0, a Sunday.
      const bool isSunday = (cell + firstDay) % kDaysInWeek == kSunday;
      for (const ArtworkShape& shape : numbers_[day][isSunday]) writer.PaintAgain(shape, place);
    }
  }

  const Source& source_;
  AffineMatrix toPage_;
  RealRect days_;
  RealRect weekdays_;
  RealRect month_;
  std::map<std::string, std::vector<Item>> samples_;
  Shapes cell_;
  std::vector<std::array<Shapes, 2>> numbers_;  // on other days, and on Sunday
  std::vector<RealPoint> monthOffsets_;
};

// Languages whose weeks start alike share the grids of the first of them.
void AddGrids(const CalendarDrawings& drawings, int firstDay, const std::filesystem::path& folder,
              const std::filesystem::path& sharedFolder, Outputs& outputs) {
  for (const int length : drawings.isYear ? std::vector{365, 366} : std::vector{28, 29, 30, 31}) {
    const std::string name = "Days" + std::to_string(length);
    // The first language with this start of the week draws the grids. A later one gets an entry
    // per length that holds a relative path instead, such as "../../../Lang1/Title/Month/Days30"
    // for Lang3 on A4 paper.
    if (folder != sharedFolder) {
      outputs.push_back({folder / name, (sharedFolder / name).lexically_relative(folder), true});
      continue;
    }
    // The number in the name is the weekday of the first day plus one, so "Cal1" begins on a
    // Sunday wherever the weeks start.
    for (int weekday = 0; weekday < kDaysInWeek; ++weekday) {
      outputs.push_back({folder / name / ("Cal" + std::to_string(weekday + 1) + ".qn"),
                         drawings.Grid(length, weekday, firstDay)});
    }
  }
}

void AddNames(const CalendarDrawings& drawings, const Language& language, const std::filesystem::path& folder,
              Outputs& outputs) {
  const platform::CalendarNames names = platform::CalendarNamesIn(language.locale);
  outputs.push_back({folder / (drawings.isYear ? "MnthWeek.qn" : "Weekdays.qn"),
                     drawings.Weekdays(names, language.firstDay)});
  // A year has its month names in the drawing of the weekdays already. For a month design they run
  // from "MonthnmA" to "MonthnmL".
  for (int month = 0; month < kMonths && !drawings.isYear; ++month) {
    outputs.push_back(
        {folder / "Monthnms" / ("Monthnm" + std::string(1, static_cast<char>('A' + month)) + ".qn"),
         drawings.MonthName(names, month)});
  }
}

}  // namespace

// Gives the faces of the samples the characters that later replace the sample words. The paper
// doesn't matter here, since it changes the order and the first days of the languages but not
// their names. Capitals are added because WrittenLike may ask for them.
void PrepareCalendarLetters(const Source& source) {
  std::string letters = "0123456789";
  for (const Language& language : LanguagesOf(PaperRegion::kA4)) {
    const platform::CalendarNames names = platform::CalendarNamesIn(language.locale);
    for (const std::string& month : names.months) letters += month;
    for (int day = 0; day < kDaysInWeek; ++day) letters += names.shortDays[day] + names.dayLetters[day];
  }
  for (const Item& item : source.items) {
    const auto* words = std::get_if<Words>(&item.what);
    if (words && !item.sample.empty()) words->face->Prepare(letters + UpperCase(letters));
  }
}

Outputs BuildCalendar(const Source& source, std::span<const Source* const> ornaments, const Region& region) {
  const CalendarDrawings drawings(source, region);
  const std::vector<Language> languages = LanguagesOf(region.paper);
  const std::string half = drawings.isYear ? "Year" : "Month";
  // These outputs are made once and copied into the folder of each language, so an ornament's
  // preview shows the first language in all of them.
  Outputs alike = {{"Layout.qn", drawings.layout.drawing}, {"Years/Year.qn", drawings.yearLabel}};
  for (const Source* ornament : ornaments) {
    const std::string drawing = ComposePage(*ornament, drawings.sheet, PageRole::kOverlay).drawing;
    alike.push_back({ornament->title + ".qn", drawing});
    alike.push_back({ornament->title + ".jpg", drawings.Draw(languages.front(), Picture::kPreview, drawing)});
  }

  Outputs outputs;
  std::map<int, std::filesystem::path> gridFolders;
  for (int number = 1; const Language& language : languages) {
    const auto design = std::filesystem::path(region.folder) / "Calendar" /
                        ("Lang" + std::to_string(number++)) / source.title;
    const std::filesystem::path folder = design / half;
    outputs.push_back({design / (half + ".jpg"), drawings.Draw(language, Picture::kPreview)});
    for (const Output& output : alike) outputs.push_back({folder / output.path, output.contents});
    AddNames(drawings, language, folder, outputs);
    // The first language with a given first day enters its own folder and gets it back, so
    // AddGrids draws. Later ones get that earlier folder.
    AddGrids(drawings, language.firstDay, folder,
             gridFolders.try_emplace(language.firstDay, folder).first->second, outputs);
  }
  return outputs;
}

Outputs NameCalendarLanguages(const Region& region) {
  Outputs outputs;
  for (const Language& language : LanguagesOf(region.paper)) {
    // The size before the push counts the languages so far, which gives the numbers from 1 that
    // BuildCalendar uses.
    const std::string folder = "Lang" + std::to_string(outputs.size() + 1);
    outputs.push_back(
        {std::filesystem::path(region.folder) / "Calendar" / folder / "Lang.txt", language.name});
  }
  return outputs;
}

std::string DrawCalendarProof(const Source& source, const Source* ornament, const Region& region) {
  const CalendarDrawings drawings(source, region);
  // Without an ornament the text is empty and Draw leaves it out. A composed one is a temporary
  // that lasts until Draw has returned.
  return drawings.Draw(LanguagesOf(region.paper).front(), Picture::kProof,
                       ornament ? ComposePage(*ornament, drawings.sheet, PageRole::kOverlay).drawing : "");
}

}  // namespace template_compiler
