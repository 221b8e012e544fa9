#pragma once

#include "commands/preview/filter_target.h"
#include "pixels/testing/test_pixels.h"

// A photo without a document, all of it selected. `levelAt` takes a pixel and a plane.
FilterTarget TargetOf(LongPoint size, auto levelAt) {
  const LongRect bounds = LongRect::OfSize(size);
  FilterTarget target = {.groups = {{0, 1, 2}}, .area = bounds, .canvas = bounds};
  for (int plane = 0; plane < Block::kColors; ++plane) {
    target.channels[plane] = NewBufferOf(bounds, [&](LongPoint at) { return uint8_t(levelAt(at, plane)); });
  }
  return target;
}

struct Filtered {
  // Without `values`, with those that the dialog starts with.
  Filtered(const FilterTarget& target, const Filter& filter, std::optional<Values> values = std::nullopt)
      : pixels(target.area) {
    std::optional<SceneSample> sample;
    const Scene scene = target.SceneAt(1, sample);
    if (!values) {
      values = filter.InitialValues();
      if (filter.suggest) filter.suggest(*values, scene);
    }
    const Effect effect = filter.plan(*values, scene);
    Block from(effect.sourceFor(target.area));
    target.Load(target.groups.front(), from);
    effect.run(from, pixels);
    note = effect.note;
  }

  int Level(LongPoint at, int plane) const { return *pixels.At(plane, at).data; }

  Block pixels;
  ListItem note;
};
