// screenshots FOLDER [FILTER...], run by scripts/screenshots. Standard input names the resources, a line
// each: "View 1234 kViewName" or "Alert 1234 kAlertName".

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "app/startup.h"
#include "core/failure.h"
#include "framework/testing/application_fixture.h"
#include "platform/host.h"
#include "platform/testing/screen.h"
#include "platform/window.h"
#include "scenarios/testing/shipped_views.h"

namespace {

using Names = std::map<std::pair<std::string, int>, std::string>;

// Reading stops at the end or at the first line that doesn't fit the pattern. If a kind and number
// come twice, the later name wins.
Names ReadNames(std::istream& input) {
  Names names;
  std::string kind, name;
  for (int number = 0; input >> kind >> number >> name;) names[{kind, number}] = name;
  return names;
}

// As "1234-kViewName".
std::string StemOf(const ShippedView& view, const Names& names) {
  // These words have to match the first word of the input lines, as they are part of the key. A
  // view without a name gets its kind instead, as in "1234-View".
  const std::string kind = view.kind == ShippedView::Kind::kAlert ? "Alert" : "View";
  const auto name = names.find({kind, view.number});
  return std::to_string(view.number) + "-" + (name == names.end() ? kind : name->second);
}

bool Matches(const std::string& stem, const std::string& filter) {
  // A number has to match as a whole: "12" finds "12-kViewName" but not "1234-kViewName". An empty
  // filter lands here too, and asks for a stem that begins with a dash.
  if (std::ranges::all_of(filter, isdigit)) return stem.starts_with(filter + "-");
  // Other filters may stand anywhere in the stem, in capitals or not: "viewname" finds
  // "1234-kViewName".
  return !std::ranges::search(stem, filter, {}, tolower, tolower).empty();
}

// The desktop draws the borders of dialogs, and there is none here.
LongRect ScreenAreaOf(const platform::Window& window) {
  const LongRect content = LongRect::At(window.ToScreen({}), window.Size());
  const bool isInner =
      window.Kind() != platform::WindowKind::kDialog && window.Kind() != platform::WindowKind::kAlert;
  // Holds four widths, not a place. With content from (100, 200) to (400, 600) and borders of 20
  // at the top and 4 elsewhere, the area runs from (80, 196) to (404, 604).
  const LongRect borders = isInner ? window.BorderWidths() : LongRect{};
  return LongRect::FromPoints(content.TopLeft() - borders.TopLeft(),
                              content.BottomRight() + borders.BottomRight());
}

// Enough for text between tags, which is the only place it is used; quotes stay as they are.
std::string AsHtml(const std::string& text) {
  std::string html;
  for (const char c : text) html += c == '<' ? "&lt;" : c == '&' ? "&amp;" : std::string(1, c);
  return html;
}

constexpr char kIndexHead[] = R"(<!doctype html>
<meta charset="utf-8">
<title>Screenshots</title>
<style>
  body { font: 14px sans-serif; background: #ddd }
  figure { display: inline-block; vertical-align: top; margin: 16px }
  img { box-shadow: 0 2px 8px #0006 }
</style>
)";

// Answers whether it opened.
bool Photograph(const ShippedView& view, const std::filesystem::path& png, std::ostream& index) {
  // A failure is caught for each view, so that one that doesn't open is reported and the rest
  // still get their pictures.
  const auto failure = Protect([&] {
    OpenShippedView(view, [&](const platform::Window& window) {
      const LongRect area = ScreenAreaOf(window);
      platform::SaveScreenshot(png, area);
      // Written after the screenshot, so a failure before that leaves no entry in the index.
      // Streaming a path puts quotes around it, which the src attribute relies on; native() gives
      // the plain text for the caption.
      index << "<figure><figcaption><b>" << AsHtml(window.Title()) << "</b> " << png.stem().native()
            << "</figcaption><img src=" << png.filename() << " width=" << area.Width() << "></figure>\n";
    });
  });
  if (failure) {
    std::cerr << png.stem().native() << " does not open: " << failure->what() << ' ' << failure->detail
              << '\n';
  } else {
    std::cout << png.native() << '\n';
  }
  return !failure;
}

}  // namespace

// Exits with 2 if no folder is given, with 0 if at least one view was wanted and all those wanted
// were saved, and otherwise with 1.
int main(int argc, char** argv) {
  if (argc < 2) return 2;
  const std::filesystem::path folder = argv[1];
  const std::vector<std::string> filters(argv + 2, argv + argc);
  const Names names = ReadNames(std::cin);

  // Declared before the program, so it is there first and goes last.
  const platform::Host host;
  Program program;
  program.Start({folder, {}});
  Settle();

  std::ofstream index(folder / "index.html");
  index << kIndexHead;
  int wanted = 0;
  int saved = 0;
  for (const ShippedView& view : ListShippedViews()) {
    const std::string stem = StemOf(view, names);
    const auto matches = [&](const std::string& filter) { return Matches(stem, filter); };
    // Without filters everything is wanted; with several, one match is enough.
    if (!filters.empty() && std::ranges::none_of(filters, matches)) continue;
    ++wanted;
    saved += Photograph(view, folder / (stem + ".png"), index);
  }
  if (wanted == 0) std::cerr << "No view or alert has such a name or number.\n";
  // The flush comes before the answer, so that an index that can't be written makes the run fail
  // as well.
  return wanted > 0 && saved == wanted && index.flush() ? 0 : 1;
}
