#pragma once

#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace platform {

// Names keep their prefixes: "xlink:href".
struct XmlElement {
  std::string name;
  std::map<std::string, std::string, std::less<>> attributes;
  std::string text;  // all that stands directly inside it
  std::vector<XmlElement> children;
  int line = 0;
};

struct XmlError {
  std::string problem;
  int line = 0;
};

// The root element. For the project's own sources: it sets no limit to size or depth.
std::variant<XmlElement, XmlError> ParseXml(std::string_view text);

}  // namespace platform
