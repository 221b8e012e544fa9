#include "framework/windows/alert_content.h"

#include <utility>

#include "codes/framework/windows.h"
#include "foundation/resources/records.h"
#include "foundation/resources/resource_reader.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/mnemonics.h"

namespace {

struct AlertItem {
  std::string kind;
  std::string text;
  int16_t id;
  uint32_t style;

  bool Has(AlertItemStyle flag) const { return (style & flag) != 0; }
};

AlertItem ReadItem(ResourceReader& reader) {
  AlertItem item{reader.ReadTerminatedText(), reader.ReadTerminatedText(), reader.ReadInt16(), 0};
  reader.ReadRect();  // the place for the text as it was written; the filled-in text is laid out anew
  item.style = reader.ReadUint32();
  return item;
}

// Return and Escape serve OK and Cancel.
void AssignMnemonics(std::vector<AlertContent::Button>& buttons) {
  Mnemonics mnemonics;
  for (const auto& button : buttons) mnemonics.Reserve(button.caption);
  for (auto& button : buttons) {
    if (button.caption == GetString(kStringOk) || button.caption == GetString(kStringCancel)) continue;
    button.caption = mnemonics.Assign(std::move(button.caption));
  }
}

}  // namespace

AlertContent ReadAlert(AlertNumber id, const ParamText& params, int value) {
  ParamText captionParams = params;
  for (std::string& param : captionParams) param = EscapeMenuItemText(param);

  const ResourceHandle resource = RequireResource(kAlertResource, id);
  ResourceReader reader(resource.content);
  reader.Skip(8);  // two unused fields and the size

  AlertContent content;
  for (int count = reader.ReadInt16(), number = 1; number <= count; ++number) {
    const AlertItem item = ReadItem(reader);
    if (item.kind == "button") {
      content.buttons.push_back({.answer = item.id != 0 ? item.id : number,
                                 .caption = MakeValidUtf8(ExpandParamText(item.text, captionParams)),
                                 .isDefault = item.Has(kAlertItemDefault)});
    } else if (item.id != 0) {
      content.icon = item.id;
    } else {
      std::string text = ExpandParamText(item.text, params);
      if (item.kind == "useritem") text += std::to_string(value);
      content.paragraphs.push_back({.text = TrimSpaces(MakeValidUtf8(text)),
                                    .headline = item.Has(kAlertItemHeadline),
                                    .soft = item.Has(kAlertItemSoft),
                                    .small = item.Has(kAlertItemSmall)});
    }
  }
  std::erase_if(content.paragraphs, [](const auto& paragraph) { return paragraph.text.empty(); });
  AssignMnemonics(content.buttons);
  return content;
}
