/*
 * Builds trees of views from resources. Classes are registered by name with a factory;
 * ReadViewTree then reads one record after another, makes each view through its factory and hangs
 * it under its parent. FinishViewTree comes afterwards, once the tree is complete. CreateViewTree
 * does both for a tree that goes into an existing view, and takes the tree out again if finishing
 * fails.
 */
#include "framework/views/view_registry.h"

#include <stdexcept>
#include <unordered_map>
#include <utility>
#include <vector>

#include "codes/foundation/resources.h"
#include "codes/framework/views.h"
#include "foundation/resources/records.h"
#include "foundation/resources/resources.h"
#include "framework/features/features.h"
#include "framework/views/scroller.h"
#include "framework/windows/window.h"

namespace {

struct ViewClasses {
  std::unordered_map<std::string, ViewFactory> factories;
};

std::unordered_map<std::string, ViewFactory>& Factories() {
  return GetFeatures().Shared<ViewClasses>().factories;
}

SizeDeterminer ReadDeterminer(ResourceReader& fields) {
  // Only the low three bits count: 9 gives 1, which is kRelative, while 3 is neither of the two
  // that follow and becomes kFixed.
  const auto stored = static_cast<SizeDeterminer>(fields.ReadUint16() & 7);
  const bool follows = stored == SizeDeterminer::kSuperView || stored == SizeDeterminer::kRelative;
  return follows ? stored : SizeDeterminer::kFixed;
}

std::unique_ptr<TView> MakeViewFromRecord(ResourceReader& fields, TWindowOwner* owner) {
  const FourCharCode identifier = fields.ReadCode();
  // Read in a statement of its own, because the order in which the two arguments of LongRect::At
  // are evaluated is not fixed, and the location is stored before the size.
  const LongPoint location = fields.ReadPoint();
  // Braces evaluate in order.
  ViewRecord record{.identifier = identifier,
                    .frame = LongRect::At(location, fields.ReadPoint()),
                    .determiners = {ReadDeterminer(fields), ReadDeterminer(fields)},
                    .shown = fields.ReadFlag(),
                    .enabled = fields.ReadFlag(),
                    .helpId = fields.ReadInt32(),
                    .name = fields.ReadCountedText(),
                    .owner = owner,
                    .fields = fields};
  fields.Skip(sizeof(FourCharCode));  // the class id, which the name makes needless

  const std::string className = fields.ReadCountedText();
  const auto factory = Factories().find(className);
  if (factory == Factories().end()) RaiseFailure(kErrUnknownViewClass, {}, className);
  // The reader now stands behind the class name, where the fields of the class itself begin.
  return factory->second(record);
}

// Records come in the order of the tree, so the parent is nearly always the last view or one above it.
TView& FindParent(FourCharCode identifier, TView& root, TView& lastView) {
  if (identifier == kBlankCode) return root;
  // The nearest match upwards wins; only when there is none is the whole tree searched, from the
  // root.
  for (TView* view = &lastView; view; view = view->SuperView()) {
    if (view->Identifier() == identifier) return *view;
  }
  TView* parent = root.FindSubView(identifier);
  if (!parent) RaiseFailure(kErrResourceDamaged, {}, FourCharCodeText(identifier));
  return *parent;
}

void PostCreateTree(TView& view) {
  // By index: DoPostCreate may add views.
  for (size_t i = 0; i < view.SubViews().size(); ++i) PostCreateTree(*view.SubViews()[i]);
  view.DoPostCreate();
}

}  // namespace

void RegisterClass(std::string name, ViewFactory factory) {
  // try_emplace keeps an existing entry, so registering the same factory again does no harm, and
  // only a different one under the same name throws.
  if (Factories().try_emplace(name, factory).first->second != factory) {
    throw std::logic_error("view class " + name + " is registered twice");
  }
}

void RegisterViewClasses() {
  RegisterClass<TView>("TView");
  RegisterClass<TScroller>("TScroller");
  RegisterClass<TWindow>("TWindow");
  RegisterClass<TFloatWindow>("TFloatWindow");
}

std::unique_ptr<TView> ReadViewTree(ViewNumber id, TWindowOwner* owner) {
  const ResourceHandle resource = RequireResource(kViewResource, id);
  ResourceReader fields(resource.content);
  const int count = fields.ReadInt16();
  if (count < 1) RaiseFailure(kErrResourceDamaged);

  fields.Skip(sizeof(FourCharCode));  // the root has no parent
  std::unique_ptr<TView> root = MakeViewFromRecord(fields, owner);
  TView* lastView = root.get();
  for (int i = 1; i < count; ++i) {
    // The parent's code precedes the view's own record, so it has to be read first.
    TView& parent = FindParent(fields.ReadCode(), *root, *lastView);
    lastView = &parent.AddSubView(MakeViewFromRecord(fields, owner));
  }
  return root;
}

void FinishViewTree(TView& root) {
  // Before the layout, so that views added by DoPostCreate are given their frames as well.
  PostCreateTree(root);
  root.AdjustFrame();
}

TView& CreateViewTree(ViewNumber id, TView& superView, LongPoint offset) {
  std::unique_ptr<TView> tree = ReadViewTree(id);
  tree->SetLocation(tree->GetFrame().TopLeft() + offset);
  TView& root = superView.AddSubView(std::move(tree));
  if (const auto failure = Protect([&] { FinishViewTree(root); })) {
    // The returned pointer is dropped, which destroys the unfinished tree before the failure is
    // passed on.
    superView.RemoveSubView(root);
    throw *failure;
  }
  return root;
}
