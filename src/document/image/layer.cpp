#include "document/image/layer.h"

bool TLayer::ShowsAsItIs() const {
  return info == LayerInfo{.name = info.name} && !HasActiveMask();
}

LayerRef TLayer::CloneEmpty(const LongRect& bounds) const {
  auto clone = MakeCounted<TLayer>();
  clone->info = info;
  clone->visible = visible;
  clone->preserveTransparency = preserveTransparency;
  clone->maskDisabled = maskDisabled;
  clone->channels = ChannelSet::Allocate(channels.PresenceMask(), bounds);
  if (mask) clone->mask = NewPixelBuffer(bounds);
  return clone;
}

LayerRef TLayer::Clone() const {
  LayerRef clone = CloneEmpty(channels.Bounds());
  clone->channels = channels.Clone();
  if (mask) clone->mask = mask->Clone();
  return clone;
}
