/*
 * Shows an Offer to Qt as mime data that is made only when its bytes are wanted, and turns any
 * mime data back into plain types and bytes.
 */
#include "platform/transfer/lazy_mime_data.h"

namespace platform::qt {

QStringList LazyMimeData::formats() const {
  QStringList types;
  for (const std::string& type : offer_->Types()) types.append(QString::fromStdString(type));
  return types;
}

QVariant LazyMimeData::retrieveData(const QString& type, QMetaType) const {
  const Offer::Bytes made = offer_->Make(type.toStdString());
  if (!made || made->empty()) return {};
  // Our own share in made keeps the bytes alive for the copy below; only the offer lets go of
  // them.
  offer_->Forget();
  return QByteArray(reinterpret_cast<const char*>(made->data()), std::ssize(*made));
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
