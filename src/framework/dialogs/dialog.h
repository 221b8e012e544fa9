#pragma once

#include <string>

#include "core/signal.h"
#include "framework/windows/window.h"
#include "graphics/colors/color.h"

class TButton;

// The window of a dialog. A Form (form.h) binds its fields and runs it; a subclass is for a dialog with
// behaviour of its own. That finds its items in DoPostCreate and hears of them in DoEvent; both call the
// inherited one.
class TKVDialog : public TWindow {
public:
  explicit TKVDialog(ViewRecord& record) : TWindow(record) {}

  // While it is on and Alt is held, Cancel reads "Reset" and sends this instead of ending the dialog.
  void SetAlternateMode(bool on);
  Signal<> resetPressed;

  // For a dialog that works on an image: the mouse keeps working in all photo windows, to look around in
  // them, and so do the commands of that image's view.
  void SetWorksOnImage(bool works) { worksOnImage_ = works; }
  // The document window that was active when the dialog was first shown.
  TWindow* ImageWindow() const { return imageWindow_.Get(); }

  void DoPostCreate() override;
  void SetShown(bool shown) override;

protected:
  // A button that has another title while Alt is held.
  class AlternateTitle {
  public:
    AlternateTitle() = default;
    // The dialog need not have the button.
    AlternateTitle(TView& dialog, FourCharCode button, ListItem alternate);

    TButton* Button() const { return button_; }
    void Show(bool alternate) const;

  private:
    TButton* button_ = nullptr;
    std::string usual_;
    ListItem alternate_;
  };

  virtual void AltKeyChanged(bool down);
  // Looks at the keyboard now and from here on, and answers whether Alt is down.
  bool WatchAltKey();

  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
  void DoCommand(CommandNumber number) override;
  void DoSetupMenus() override;
  void DoIdle(IdlePhase phase) override;
  bool LetsMouseThroughTo(const TWindow& window) const override;

private:
  AlternateTitle cancel_;
  TWeakRef<TWindow> imageWindow_;
  bool alternateMode_ = false;
  bool altKeyDown_ = false;
  bool worksOnImage_ = false;
};

// A dialog whose buttons 'load' and 'save' read and write its settings.
class TLoadSaveDialog : public TKVDialog {
public:
  using TKVDialog::TKVDialog;

  // The buttons only work while it is on.
  void SetLoadSaveMode(bool on);
  void DoPostCreate() override;

protected:
  // With Alt held the buttons mean the defaults.
  enum class SettingsPlace { kFile, kDefaults };

  virtual void LoadSettings(SettingsPlace) {}
  // All entries are valid.
  virtual void SaveSettings(SettingsPlace) {}

  void AltKeyChanged(bool down) override;
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;

private:
  AlternateTitle load_;
  AlternateTitle save_;
  bool loadSaveMode_ = false;
};

// The innermost one that is posed, unless another window is posed above it.
TKVDialog* CurrentDialog();

// Shows and enables an item, or hides and disables it.
void ShowItem(TView& item, bool shown);

// Lets view resources name the classes of this folder.
void RegisterDialogClasses();
