/*
 * Connects the box for typed words with its string, and a line below it with the letters that
 * cannot be drawn.
 */
#include "tools/type/typing_box.h"

#include <limits>
#include <utility>

#include "codes/tools/type.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "framework/controls/edit_text.h"
#include "framework/dialogs/form.h"
#include "framework/windows/alert.h"

void BindTypedWords(Form& form, std::string& text, std::function<platform::Typeface()> typeface) {
  auto& box = form.Get<TTEView>("text"_code);
  const auto show = [&box](const std::string& shown) {
    box.SetText(shown);
    // Selects everything, so that typing replaces the old words.
    box.SetSelection(0, std::numeric_limits<int>::max());
  };
  form.Bind<std::string>(box, text, {show, [&box] { return box.GetText(); }});
  // Asks for the typeface at each update, so a change of font counts as well as a change of words.
  // The line is empty when nothing is missing.
  form.Label("miss"_code, [&text, typeface = std::move(typeface)]() -> std::string {
    const std::u32string missing = typeface().MissingLetters(DecodeUtf8(text));
    if (missing.empty()) return {};
    return ExpandParamText(GetIndexedString(kTextMissingLetters), {EncodeUtf8(missing)});
  });
}
