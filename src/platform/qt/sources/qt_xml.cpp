/*
 * Builds a tree of elements from XML text with one recursive call for each element. Errors stay in
 * the reader meanwhile; ParseXml asks for them at the end and then drops the partial tree.
 */
#include <QXmlStreamReader>

#include "platform/xml.h"

namespace platform {
namespace {

// The reader must stand on the start tag. It returns on the matching end tag, which the caller's
// next readNext() steps past.
XmlElement ReadElement(QXmlStreamReader& reader) {
  XmlElement element = {.name = reader.qualifiedName().toString().toStdString(),
                        .line = int(reader.lineNumber())};
  for (const QXmlStreamAttribute& attribute : reader.attributes()) {
    element.attributes.emplace(attribute.qualifiedName().toString().toStdString(),
                               attribute.value().toString().toStdString());
  }
  while (!reader.atEnd() && reader.readNext() != QXmlStreamReader::EndElement) {
    if (reader.isStartElement()) {
      element.children.push_back(ReadElement(reader));
    } else if (reader.isCharacters()) {
      element.text += reader.text().toString().toStdString();
    }
  }
  return element;
}

}  // namespace

std::variant<XmlElement, XmlError> ParseXml(std::string_view text) {
  QXmlStreamReader reader(QByteArray(text.data(), qsizetype(text.size())));
  reader.setNamespaceProcessing(false);
  reader.readNextStartElement();
  XmlElement root = ReadElement(reader);
  if (reader.hasError()) return XmlError{reader.errorString().toStdString(), int(reader.lineNumber())};
  return root;
}

}  // namespace platform
