#pragma once

// Makes views from resources, which name their classes.

#include <concepts>
#include <memory>
#include <string>

#include "codes/types.h"
#include "foundation/resources/resource_reader.h"
#include "framework/views/view.h"

class TWindowOwner;

// What every view of a resource has, and the reader for the fields of its class.
struct ViewRecord {
  FourCharCode identifier;
  LongRect frame;
  SizeDeterminers determiners;
  bool shown;
  bool enabled;
  int32_t helpId;
  std::string name;
  TWindowOwner* owner;  // of the window that is being made, if it has one
  ResourceReader& fields;
};

using ViewFactory = std::unique_ptr<TView> (*)(ViewRecord& record);

// Lets view resources name the class. Another class under the same name is a program error.
void RegisterClass(std::string name, ViewFactory factory);

template <std::derived_from<TView> View>
void RegisterClass(std::string name) {
  RegisterClass(std::move(name),
                [](ViewRecord& record) -> std::unique_ptr<TView> { return std::make_unique<View>(record); });
}

// TView, the scrollers and the windows.
void RegisterViewClasses();

// The views of a resource, in no superview yet and before DoPostCreate. All lie below the first.
std::unique_ptr<TView> ReadViewTree(ViewNumber id, TWindowOwner* owner = nullptr);
// DoPostCreate for each view, subviews first, and then the layout.
void FinishViewTree(TView& root);

// Both steps, for views that become part of another; they are moved by `offset`. A failure leaves the
// superview as it was.
TView& CreateViewTree(ViewNumber id, TView& superView, LongPoint offset = {});
