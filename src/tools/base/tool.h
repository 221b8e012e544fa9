#pragma once

#include <optional>

#include "codes/types.h"
#include "core/geometry.h"
#include "foundation/preferences/preference_section.h"
#include "framework/events/modifier_state.h"

class FieldExchange;
class Form;
class TImageView;

// Every tool that there can be, in the order of their buttons. Not stored.
enum class ToolId {
  kDefault,  // the pointer
  kMove,
  kHand,
  kZoom,
  kMarquee,
  kLasso,
  kPolygonLasso,
  kEdgeLasso,
  kWand,
  kCrop,
  kType,
  kEyedropper,
  kPaintbrush,
  kPencil,
  kAirbrush,
  kEraser,
  kLine,
  kBucket,
  kGradient,
  kStamp,
  kSmudge,
  kBlur,
  kSharpen,
  kDodge,
  kBurn,
  kSponge,
  // These have no button.
  kSelectionMover,
  kLayerPicker,
  kZoomIn,
  kZoomOut,
  kPlainLasso,
  kTransform,
  kTextTransform,
};

enum class ToolReach {
  kActivePhoto,
  kUnderDialogs,  // there, all others give way to the hand
  kAnyWindow,     // without a click bringing it forward first
};

struct ToolDescription {
  ToolId id = ToolId::kDefault;
  FourCharCode code = kBlankCode;  // of its section of the preferences
  int16_t version = 1;
  int16_t oldestVersion = 0;
  ListItem name = {};
  ListItem hint = {};   // for the status line
  IconNumber icon = 0;  // 28 by 28; with one, it has a button
  CursorNumber cursor = 0;
  CursorNumber preciseCursor = 0;
  ViewNumber options = 0;  // its root is a TToolOptions
  ToolReach reach = ToolReach::kActivePhoto;
  bool controlGivesPointer = false;
};

// What the mouse does in a photo. A feature brings one with AddTool (tool_box.h).
class TTool : public TPreferenceSection {
public:
  explicit TTool(const ToolDescription& description);

  const ToolDescription& Description() const { return description_; }
  ToolId Id() const { return description_.id; }
  bool IsCurrent() const;
  bool IsTransformMode() const { return Id() == ToolId::kTransform || Id() == ToolId::kTextTransform; }
  virtual bool IsSelectionTool() const { return false; }
  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool enabled);

  // Which tool gets the mouse. The current one is asked the first, and its answer the second; an override
  // keeps what the inherited one answers if that is another tool.
  virtual TTool& GetEffectiveTool(const ModifierState& keys);
  virtual TTool& GetToolForView(TImageView& view, LongPoint point, const ModifierState& keys);

  // Points are the view's, and may lie on the pasteboard.
  virtual void SetCursor(TImageView& view, LongPoint point);
  // The left button. As a rule it posts a tracker (tracker.h).
  virtual void MouseDown(TImageView&, LongPoint, const platform::MouseEvent&) {}
  // What to do with the tool while these keys are held.
  virtual ListItem Hint(const ModifierState&) const { return description_.hint; }

  // It has become the current tool, or has stopped being it.
  virtual void Activate() {}
  virtual void Deactivate() {}

  // Its button: the picture; a click while it is current, one with Alt, a double click.
  virtual IconNumber Icon() const { return description_.icon; }
  virtual void Reselect() {}
  virtual void AlternateClick() {}
  virtual void ShowOptions();

  // In percent, if it has one: the digit keys set it.
  virtual std::optional<int> GetStrength() const { return std::nullopt; }
  virtual void SetStrength(int /*percent*/) {}

  // Settings are members of the tool. It binds them to the fields of its options view, once.
  virtual void BindOptions(Form&) {}
  virtual void ResetSettings() {}
  // After changing them in any other way.
  void UpdateOptionsView();

  void Read(TByteReader* reader) final;
  void Write(TByteWriter& writer) final;
  bool WasCurrentInLastRun() const { return wasCurrent_; }

protected:
  // Before its section is read.
  virtual void ResetStoredSettings() { ResetSettings(); }
  virtual void ExchangeSettings(FieldExchange&) {}
  // That tool if it is installed, else this one.
  TTool& OrElseThis(ToolId id);

private:
  ToolDescription description_;
  bool enabled_ = true;
  bool wasCurrent_ = false;
};
