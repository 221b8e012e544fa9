/*
 * Puts photos into the running program and checks them around scripted work. A photo is built from
 * a sketch or an image and shown in a window of its own; the other methods look up the active
 * photo afresh instead of keeping it. The checks of changes copy the document, play a script and
 * compare, with a trace that points to the line of the test that asked.
 */
#include "app/testing/editor_fixture.h"

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <utility>

#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "platform/window.h"

namespace {

TImageView& RequireActiveView() {
  if (!ActiveImageView()) throw std::logic_error("no photo is open");
  return *ActiveImageView();
}

const platform::Window* PaletteShowing(const std::string& name) {
  for (const platform::Window* window : platform::ShownWindows()) {
    if (window->Kind() != platform::WindowKind::kPalette) continue;
    if (std::ranges::count(window->NamedParts(), name, &platform::NamedPart::name) != 0) return window;
  }
  return nullptr;
}

// The result must be kept in a variable: failures name the caller's line only while it lives.
testing::ScopedTrace TraceOf(platform::Where where) {
  return {where.file_name(), int(where.line()), "asked for here"};
}

}  // namespace

TImageDocument& EditorFixture::OpenPhoto(const Sketch& sketch, int scale) {
  // Kept for ExpectPhoto. The other overload leaves it as it was.
  sketchScale_ = scale;
  // Started here as well, since the image is made before the other overload is entered.
  if (!program) Start();
  return OpenPhoto(ImageOf(sketch, scale));
}

TImageDocument& EditorFixture::OpenPhoto(ImageDataRef image) {
  if (!program) Start();
  Settle();
  auto document = std::make_unique<TImageDocument>();
  document->ExchangeImageData(image);
  document->Safety().NeedsNoFile();
  document->SetTitle("Photo " + std::to_string(Application().Documents().All().size() + 1));
  MakeViews(*document);
  document->ShowWindows();
  Application().Documents().Add(std::move(document));
  Settle();
  return Photo();
}

TImageDocument& EditorFixture::Photo() {
  return RequireActiveView().Document();
}

platform::Spot EditorFixture::InPhoto(LongPoint pixel) {
  // The view is looked up when the lambda runs, so zoom and scrolling are those of that moment. A
  // pixel that covers 8 by 8 in the view gives the point 4, 4 from its corner.
  return platform::Spot([pixel] {
    const TImageView& view = RequireActiveView();
    const LongRect covered = view.GetZoom().ImageToViewRect(LongRect::At(pixel, {1, 1}));
    return view.LocalToScreenPoint(covered.TopLeft() + LongPoint{covered.Height() / 2, covered.Width() / 2});
  });
}

void EditorFixture::ChooseTool(const std::string& name, Where where) {
  if (!PaletteShowing(name)) Play(Script().ChooseMenu({"Tools", "Show All Tools"}, where));
  const platform::Window* palette = PaletteShowing(name);
  const auto trace = TraceOf(where);
  // Leaves the method on failure, so that a null palette is not used below.
  ASSERT_TRUE(palette) << "No palette shows the tool " << name;
  Play(Script().Click(platform::Named(name, palette->Title()), {}, platform::MouseButton::kLeft, where));
}

void EditorFixture::ExpectPhoto(const Sketch& sketch, Where where) const {
  const auto trace = TraceOf(where);
  EXPECT_EQ(SketchOf(Photo(), sketchScale_), sketch);
}

void EditorFixture::ExpectUndoAndRedo(const std::string& name, Script& change, Where where) {
  const auto trace = TraceOf(where);
  // A copy, because Photo() is the live document that the script changes.
  const auto before = CopyOfDocument(Photo());
  const bool neededSaving = Photo().NeedsSaving();
  Play(change);
  const auto after = CopyOfDocument(Photo());
  // Catches a script that does nothing, before Undo is tried.
  EXPECT_FALSE(AreDocumentsEqual(*after, *before)) << "nothing has changed";

  Play(Script().ChooseMenu({"Edit", "Undo " + name}, where));
  EXPECT_TRUE(AreDocumentsEqual(Photo(), *before)) << "after Undo";
  EXPECT_EQ(Photo().NeedsSaving(), neededSaving) << "after Undo";
  Play(Script().ChooseMenu({"Edit", "Redo " + name}, where));
  EXPECT_TRUE(AreDocumentsEqual(Photo(), *after)) << "after Redo";
}

void EditorFixture::ExpectNoChange(Script& script, Where where) {
  const auto trace = TraceOf(where);
  const auto before = CopyOfDocument(Photo());
  const bool neededSaving = Photo().NeedsSaving();
  Play(script);
  EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
  EXPECT_EQ(Photo().NeedsSaving(), neededSaving);
}
