#pragma once

#include "pixels/channel_mask.h"
#include "pixels/image_mode.h"

class TImageDocument;
class TImageView;

// What an image view tells the photo commands about itself, for one set-up of the menus or one command.
struct ViewMenuState {
  TImageView& view;
  TImageDocument& document;
  ImageMode mode;
  int depth;  // bits per channel
  int magnification;
  ChannelMask targetChannels;
  ChannelMask shownChannels;
};
