#include "platform/transfer/lazy_mime_data.h"

#include <algorithm>

#include "core/failure.h"

namespace platform::qt {

QStringList LazyMimeData::formats() const {
  QStringList types;
  for (const OfferedFormat& format : object_) types.append(QString::fromStdString(format.type));
  return types;
}

QVariant LazyMimeData::retrieveData(const QString& type, QMetaType) const {
  const auto format = std::ranges::find(object_, type.toStdString(), &OfferedFormat::type);
  if (format == object_.end()) return {};
  const auto render = [&] {
    if (rendered_.contains(format->type)) return;
    const TransferBytes bytes = format->render();
    rendered_[format->type] = QByteArray(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
  };
  if (Protect(render)) return {};
  return rendered_[format->type];
}

TransferBytes BytesOfType(const QMimeData& data, const std::string& type) {
  const QByteArray bytes = data.data(QString::fromStdString(type));
  return {bytes.begin(), bytes.end()};
}

std::vector<std::string> TypesOf(const QMimeData& data) {
  std::vector<std::string> types;
  for (const QString& type : data.formats()) types.push_back(type.toStdString());
  return types;
}

}  // namespace platform::qt
