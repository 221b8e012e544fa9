/*
 * Makes the server objects for embedding and rewords the File menu while an embedded document is
 * in front. The usual texts are fetched once, on construction, and every set-up of the menus then
 * writes either those or the container's wording. The command list, the usual texts and the
 * replacements are matched by position, so their order must agree.
 */
#include "exchange/embedding/class_factory.h"

#include "codes/exchange/embedding.h"
#include "document/view/image_view.h"
#include "exchange/embedding/server_document.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"

namespace {

constexpr std::array kRewordedCommands = {kCmdSave, kCmdClose, kCmdQuit};

std::string ItemNaming(const std::string& name, StringNumber withName, StringNumber without) {
  // The name is escaped so that characters with a meaning in menu texts appear as they are.
  return ExpandParamText(GetString(name.empty() ? without : withName), {EscapeMenuItemText(name)});
}

const TOleServerObject* EmbeddedObjectInFront() {
  const TImageView* view = ActiveImageView();
  const auto* document = view ? dynamic_cast<const TServerDocument*>(&view->Document()) : nullptr;
  const TOleServerObject* server = document ? document->Server() : nullptr;
  return server && server->IsEmbedded() ? server : nullptr;
}

}  // namespace

TClassFactory::TClassFactory() {
  std::ranges::transform(kRewordedCommands, usualTexts_.begin(), GetCommandItemText);
  // The hook holds `this`, so the factory must live as long as the menus are set up.
  GetFeatures().Commands().AfterSetUp([this] { UpdateFileMenuForEmbedding(); });
}

std::unique_ptr<TOleServerObject> TClassFactory::CreateInstance() {
  if (platform::IsQuitting() || Application().Modal().InModalState()) return nullptr;
  // Empty entries go first, so the new object's number is one more than the count of those left:
  // with two left it is 3.
  std::erase_if(objects_, [](const auto& object) { return !object; });
  auto object = std::make_unique<TOleServerObject>(static_cast<int>(objects_.size()) + 1);
  // The list gets a plain pointer, while ownership goes to the caller.
  objects_.push_back(object.get());
  return object;
}

void TClassFactory::UpdateFileMenuForEmbedding() const {
  // Starting from the usual texts undoes the rewording as soon as another document comes to the
  // front.
  std::array texts = usualTexts_;
  if (const TOleServerObject* server = EmbeddedObjectInFront()) {
    texts = {GetString(kStringUpdateContainer),
             ItemNaming(server->Names().object, kStringCloseAndReturnTo, kStringCloseAndReturn),
             ItemNaming(server->Names().application, kStringExitAndReturnTo, kStringExitAndReturn)};
  }
  for (size_t i = 0; i < texts.size(); ++i) SetCommandText(kRewordedCommands[i], texts[i]);
}
