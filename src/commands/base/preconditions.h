#pragma once

class TImageView;

// Asked before a tool or a command starts. Each returns, or raises the failure that tells the user why not.

void RejectSixteenBitImage(const TImageView& view);
void RejectBitmapImage(const TImageView& view);
void RejectSixteenBitOrBitmap(const TImageView& view);
// For what mixes values: not in a bitmap, nor in the indexes of an indexed image.
void CheckModeAllowsPainting(const TImageView& view);
void CheckCanPaint(const TImageView& view);
void CheckCanMakeMaskChannel(const TImageView& view);
