#pragma once

#include <optional>

#include "commands/transform/transform_box.h"
#include "document/shapes/path_list.h"
#include "framework/documents/document_safety.h"
#include "framework/events/undo_target.h"
#include "framework/views/modal_view_handler.h"
#include "text/items/real_text_item.h"
#include "tools/base/tool.h"

struct TransformStyle;

// The time during which a text item has handles, and the Edit menu and the arrange buttons act on it. Unlike
// pixels, words change at once with every drag. Any other command ends it first.
class TPickedWords : public TModalViewHandler {
public:
  // Ends the one that runs, drops the selection, and makes the words' tool current.
  static TPickedWords& Pick(TImageView& view, TextItemRef item);
  // There is at most one.
  static TPickedWords* Running();

  TImageView& View() const { return view_; }
  // The version that is in the photo now.
  const TextItemRef& Item() const { return item_; }
  const TransformStyle& Style() const { return *style_; }
  const TTransformBox& Box() const { return *box_; }

  // Until their next change, Enter opens them for retyping instead of letting go of them.
  void LetEnterRetype() { enterRetypes_ = true; }
  // A drag or a nudge. Undo takes back the last one, and once the handles are gone all of them.
  void Step(CommandNumber number, const TextItemRef& later);

  // Both bring back the tool that was current before. Cancel takes the steps back.
  void Accept() override;
  void Cancel() override;
  Meanwhile AnswerTo(CommandNumber number) const override;
  // For when another tool is about to be current.
  void Finish();

  void PassSetupMenus() override;

private:
  TPickedWords(TImageView& view, TextItemRef item, ToolId previousTool);

  bool TakeKey(const platform::KeyEvent& key) override;
  void Take(CommandNumber number) override;
  void Changed(ChangeNumber change, TRootObject& sender, TCommand* cause) override;
  void FollowItem();
  void UndoOrRedo();
  void TakeStepsBack();
  // As one command of the photo.
  void KeepSteps();
  void SetStyle(const TransformStyle& style);

  TImageView& view_;
  TextItemRef item_;
  ToolId previousTool_;
  const TransformStyle* style_;
  std::optional<TTransformBox> box_;
  bool enterRetypes_ = false;

  TUndoTarget steps_;  // their Undo leaves that of the photo alone
  TPathListRef pathsBeforeSteps_;
  DocumentState stateBeforeSteps_{};
  DocumentState stateOfSteps_{};

  Connection following_;
  Connection zooming_;
  Connection otherCommands_;
};

// Puts it on top of the photo's words, as one command, and picks it.
void AddAndPick(CommandNumber number, TImageView& view, const TextItemRef& item);
