#pragma once

#include <filesystem>
#include <string_view>

#include "foundation/resources/resources.h"

// The source may use the program's constants, classes, menus and pictures; its drawings are looked for
// beside `name`. A mistake in it throws, with the compiler's message.
ResourceLibrary CompileTestSource(std::string_view source, const std::filesystem::path& name = "test.res");

// Resources that only a test needs, searched before the program's own while this object lives:
//
//   const TestResources resources(R"(view 9000 TView 'root' width=100 height=50)");
class TestResources : private ResourceOverlay {
public:
  explicit TestResources(std::string_view source, const std::filesystem::path& name = "test.res")
      : ResourceOverlay(CompileTestSource(source, name)) {}
};
