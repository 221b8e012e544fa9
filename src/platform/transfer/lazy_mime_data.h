#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include <QMimeData>

#include "platform/transfer/offer.h"

namespace platform::qt {

// An offer as Qt wants it, which has it made while our windows stand still.
class LazyMimeData : public QMimeData {
public:
  explicit LazyMimeData(std::shared_ptr<Offer> offer) : offer_(std::move(offer)) {}

  QStringList formats() const override;

protected:
  QVariant retrieveData(const QString& type, QMetaType wanted) const override;

private:
  std::shared_ptr<Offer> offer_;
};

TransferBytes BytesOfType(const QMimeData& data, const std::string& type);
std::vector<std::string> TypesOf(const QMimeData& data);

}  // namespace platform::qt
