#pragma once

#include <gmock/gmock.h>

#include <string>

#include "app/testing/photo_sketch.h"
#include "app/testing/program_fixture.h"
#include "document/image/image_document.h"

// The whole program, in the editor's words:
//
//   OpenPhoto({"r.", ".."});
//   ChooseTool("Brush");
//   ExpectUndoAndRedo("Brush", Script().Stroke({{InPhoto({5, 5}), 40}, {InPhoto({5, 15}), 255}}));
//
// These play scripts of their own and return when the program rests. Only InPhoto is for use inside a script.
class EditorFixture : public ProgramFixture {
protected:
  using Key = platform::Key;
  using Script = platform::Script;
  using Where = platform::Where;

  static constexpr platform::Modifiers kShift{.shift = true};
  static constexpr platform::Modifiers kControl{.control = true};
  static constexpr platform::Modifiers kAlt{.alt = true};

  // A photo without a file and without changes, in a window of its own. Starts the program if need be.
  TImageDocument& OpenPhoto(const Sketch& sketch, int scale = 10);
  TImageDocument& OpenPhoto(ImageDataRef image);
  // The active one.
  static TImageDocument& Photo();
  // A pixel of the active photo, at whatever magnification. It must be in sight.
  static platform::Spot InPhoto(LongPoint pixel);

  // By its button in a palette; the palette of all tools is opened if no other shows it.
  static void ChooseTool(const std::string& name, Where = {});

  // At the scale of the sketch that was opened last.
  void ExpectPhoto(const Sketch& sketch, Where = {}) const;
  // Plays a script that changes the photo, and checks that "Undo `name`" takes back all of it and that Redo
  // brings all of it again. The change stays.
  static void ExpectUndoAndRedo(const std::string& name, Script& change, Where = {});
  // Plays a script that must leave no trace in the photo.
  static void ExpectNoChange(Script& script, Where = {});

private:
  int sketchScale_ = 1;
};
