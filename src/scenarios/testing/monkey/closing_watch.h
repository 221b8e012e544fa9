#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "framework/events/root_object.h"

class TImageDocument;

// Whenever a photo goes without a question, some file must show the same.
class ClosingWatch : public TRootObject {
public:
  // All files that the user can save are in `home`.
  ClosingWatch(std::filesystem::path home, std::function<void(const std::string&)> complain)
      : home_(std::move(home)), complain_(std::move(complain)) {}

  // At rest.
  void Begin();
  void NoteQuestion() { wasAsked_ = true; }

protected:
  void Changed(ChangeNumber change, TRootObject& sender, TCommand* cause) override;

private:
  std::string CheckFileOf(const TImageDocument& photo) const;

  std::filesystem::path home_;
  std::function<void(const std::string&)> complain_;
  bool wasAsked_ = false;
};
