#pragma once

#include <optional>
#include <span>
#include <vector>

#include "commands/transform/piece_preview.h"
#include "commands/transform/transform_box.h"
#include "framework/events/undo_target.h"
#include "framework/views/modal_view_handler.h"
#include "tools/base/tool.h"

// One of the ways to change a shape by hand.
struct TransformStyle {
  enum Action { kScaleInProportion, kScale, kDistort, kPerspective };

  CommandNumber command;
  BoxHandles handles;
  Action action;  // of corners and edges
  ListItem hint;
};

std::span<const TransformStyle> TransformStyles();
// Null for any other command.
const TransformStyle* FindTransformStyle(CommandNumber command);

// The time during which a selection or a layer has handles. The document stays as it is: the view shows a
// preview, and accepting posts one command. Any other command accepts first.
class TTransformMode : public TModalViewHandler {
public:
  // Ends the one that runs, and makes the transform tool current.
  static void Begin(TImageView& view, const TransformStyle& style);
  // There is at most one.
  static TTransformMode* Running();

  TImageView& View() const { return view_; }
  // Null when it is selected pixels that are changed.
  const LayerRef& Layer() const { return layer_; }
  const TransformStyle& Style() const { return *style_; }
  void SetStyle(const TransformStyle& style);
  TTransformBox& Box() { return *box_; }
  // Those of a part that is larger than the window can't be reached: the view then zooms out.
  void BringHandlesIntoSight();
  bool HasChanges() const override;

  // Corners that are too far apart, or that fold the picture, are passed over.
  void ShowCorners(const RealQuad& corners);
  // Makes the way from `before` to what is shown a step that Undo takes back.
  void RecordStep(const RealQuad& before);

  // Both bring back the tool that was current before.
  void Accept() override;
  void Cancel() override;
  Meanwhile AnswerTo(CommandNumber number) const override;
  // For when another tool is about to be current.
  void Finish();

  void PassSetupMenus() override;

private:
  TTransformMode(TImageView& view, const TransformStyle& style);

  void WatchDocument();
  bool IsPieceStillThere() const;
  std::unique_ptr<TImageCommand> NewCommand();
  // All of it, and not a part or a layer.
  bool TurnsPhoto() const;
  void Step(const RealQuad& corners);
  bool TakeKey(const platform::KeyEvent& key) override;
  void Take(CommandNumber number) override;
  void PerformAfterEnd(CommandNumber number, TView& view) override;
  void End();
  void RestoreTool() const;

  TImageView& view_;
  const TransformStyle* style_;
  ToolId previousTool_ = ToolId::kDefault;
  LayerRef layer_;
  std::optional<TPiecePreview> preview_;
  std::optional<TTransformBox> box_;

  // As they were at the start.
  ImageDataRef image_;
  LayerRef targetLayer_;
  ChannelMask targetChannels_;
  SelectionState selection_;
  std::vector<Connection> connections_;

  TUndoTarget steps_;  // their Undo leaves that of the document alone
};
