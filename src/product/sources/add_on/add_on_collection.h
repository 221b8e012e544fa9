#pragma once

#include <optional>
#include <string>

#include "core/geometry.h"

// A collection of artwork that shows a window of its own over the strip. Places and sizes are on the screen.
class AddOnCollection {
public:
  virtual ~AddOnCollection() = default;

  // Whether its pictures are there, and all that it needs to show them.
  virtual bool CanRun() const = 0;

  virtual void OpenWindow(LongPoint size) = 0;
  virtual void CloseWindow() = 0;
  virtual void ResizeWindow(LongPoint size) = 0;
  virtual void MoveWindow(LongPoint corner) = 0;
  // The title of the page that it belongs to; nothing if there is no such page.
  virtual void ShowTopic(const std::optional<std::string>& topic) = 0;
  // The user has gone to another section since it opened.
  virtual void SectionChanged() = 0;
};
