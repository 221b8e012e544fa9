#pragma once

#include "commands/clipboard/clipboard_image.h"
#include "core/signal.h"
#include "core/weak_ref.h"
#include "framework/documents/document_safety.h"
#include "product/activities/activity.h"

// Cut out deletes nothing here: it copies the subject to a layer of its own, and hides the photo beneath.
// That shows again when the activity ends, and before the photo is written to any file.
class TQLCutOutActivity : public TQLActivity {
public:
  explicit TQLCutOutActivity(const ActivityRow& row);

  bool DoCommand(ButtonNumber button) override;
  void End() override;

protected:
  static constexpr int kStepCutOut = 2;

  // Makes it the target. What is only selected so far is cut out first. False when there is neither.
  bool TargetCutOut(TImageView& view);
  void ShowTheRest();
  // Whether the photo has no other change than that to lose.
  bool IsOnlyCutOut(const TImageDocument& photo) const;
  // The change to this photo since `before` was the activity's own.
  void NoteOwnChange(TImageDocument& photo, DocumentState before);

private:
  bool NeedsSingleLayer() const override { return true; }
  void CutOut(TImageView& view);

  LayerRef hidden_;
  TWeakRef<TImageDocument> photo_;
  DocumentState beforeOwnChange_{};
  DocumentState afterOwnChange_{};
  Connection writing_;
};

// Changes the photo behind its cut-out.
class TQLLayerCopyActivity : public TQLCutOutActivity {
public:
  using TQLCutOutActivity::TQLCutOutActivity;

private:
  void StepChanged(int from) override;
};

// Takes the cut-out along into the next photo that is opened, and puts the first one away.
class TQLMontageActivity : public TQLCutOutActivity {
public:
  explicit TQLMontageActivity(const ActivityRow& row);

  bool AllowsAnotherDocument() const override;
  bool AwaitsPhoto() const override { return false; }  // it says itself that the cut-out has arrived
  void DocumentOpened(TImageDocument& scene) override;

private:
  void StepChanged(int from) override;
  void ScenePlaced(TImageView& view);

  ClipboardImageRef cutOut_;
  Connection placing_;
};

// Lays the whole photo on one that is opened at its last step, and puts the first one away.
class TQLMontageFitActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool AllowsAnotherDocument() const override;
  void DocumentOpened(TImageDocument& scene) override;
};
