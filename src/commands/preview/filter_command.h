#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "commands/preview/filter_run.h"
#include "document/selection/floating_image.h"

struct ViewMenuState;

bool CanRunFilter(const Filter& filter, const ViewMenuState& state);

// Runs a filter over the view's target channels. The document is left alone until all pixels are there.
class TFilterCommand : public TImageCommand {
public:
  // `begun` is what a preview has made with these values, of the image as it is now.
  TFilterCommand(TImageView& view, const Filter& filter, Values values,
                 std::unique_ptr<FilterRun> begun = nullptr);

protected:
  void Prepare() override;
  void Do() override;
  bool HasOwnEffect() const override;

private:
  const Filter& filter_;
  Values values_;
  ChannelMask edited_;
  std::unique_ptr<FilterRun> run_;
  LongRect area_;
  ChannelSet otherChannels_;
  FloatingImageRef otherFloating_;
};

// With the channels that `result` has in the place of its own.
FloatingImageRef WithChannels(const TFloatingImage& floating, const ChannelSet& result);
