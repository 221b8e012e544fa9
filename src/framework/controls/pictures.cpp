/*
 * Shows drawings of the resources as controls. The constructors read a number from their record
 * and look it up; the result goes through Show, which keeps the optional image and invalidates the
 * view, and Draw paints later from what was kept. The dashed line stands apart: it keeps no image
 * and is drawn from its size.
 */
#include "framework/controls/pictures.h"

#include <utility>

#include "codes/framework/controls.h"
#include "codes/framework/windows.h"
#include "framework/views/view_registry.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/pictures.h"
#include "platform/look.h"

TPicture::TPicture(ViewRecord& record) : TPicture(record, kEventPictureHit) {
  SetPictureID(record.fields.ReadInt16());
}

void TPicture::SetPictureID(PictureNumber number) {
  Show(GetPictureResource(number));
}

void TPicture::Show(std::optional<platform::Image> picture) {
  picture_ = std::move(picture);
  InvalidateAll();
}

void TPicture::Draw(GraphicsPort& port, const LongRect&) {
  if (picture_) DrawPicture(port, *picture_, GetInsetRect());
}

void TNonTrackingPicture::DoMouseCommand(LongPoint, const platform::MouseEvent& event) {
  if (event.button == platform::MouseButton::kLeft && !IsDimmed()) SendHit();
}

TBinaryPicture::TBinaryPicture(ViewRecord& record)
    : TNonTrackingPicture(record, kEventPictureHit), first_(record.fields.ReadInt16()) {
  // Must follow the reading of first_, to which SetOn adds 0 or 1: with 500 in the record, off
  // shows 500 and on shows 501.
  SetOn(false);
}

TIcon::TIcon(ViewRecord& record) : TPicture(record, kEventIconHit) {
  // The icon number comes after these bytes; without the skip they would be read in its place.
  record.fields.Skip(2);
  SetIcon(record.fields.ReadInt16());
}

void TIcon::SetIcon(IconNumber number) {
  // Just 1 and 2 are translated; another number is looked up as it is.
  if (number == kInformation) number = kIconAlertInformation;
  if (number == kWarning) number = kIconAlertWarning;
  Show(GetIconResource(number));
}

TSmallIcon::TSmallIcon(ViewRecord& record) : TPicture(record, kEventSmallIconHit) {
  Show(GetIconResource(record.fields.ReadInt16()));
}

TPattern::TPattern(ViewRecord& record) : TPicture(record, kEventControlHit) {
  record.fields.Skip(2);
  SetPatternID(record.fields.ReadInt16());
}

void TPattern::SetPatternID(PatternNumber number) {
  Show(GetPixPatternResource(number));
}

void TPattern::Draw(GraphicsPort& port, const LongRect&) {
  if (Picture()) FillRectWithPixPattern(port, GetInsetRect(), *Picture());
}

void TDashedLine::Draw(GraphicsPort& port, const LongRect&) {
  const LongPoint size = Size();
  // Points are given as v, then h: a view 20 high and 1 wide gets {20, 1}, one 5 high and 200 wide
  // gets {1, 200}. A square one counts as horizontal.
  const LongPoint line = size.v > size.h ? LongPoint{size.v, 1} : LongPoint{1, size.h};
  SetForeColorRGB(port, ToRGB16Color(platform::look::kEdge));
  FillRectWithPattern(port, LongRect::OfSize(line), kGrayPattern);
}
