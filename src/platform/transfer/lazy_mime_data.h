#pragma once

#include <map>
#include <string>

#include <QMimeData>

#include "platform/transfer/data_object.h"

namespace platform::qt {

// A data object as Qt wants it.
class LazyMimeData : public QMimeData {
public:
  explicit LazyMimeData(TDataObject object) : object_(std::move(object)) {}

  QStringList formats() const override;

protected:
  QVariant retrieveData(const QString& type, QMetaType wanted) const override;

private:
  TDataObject object_;
  mutable std::map<std::string, QByteArray> rendered_;
};

TransferBytes BytesOfType(const QMimeData& data, const std::string& type);
std::vector<std::string> TypesOf(const QMimeData& data);

}  // namespace platform::qt
