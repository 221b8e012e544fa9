#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "exchange/embedding/server_object.h"

// Makes server objects, and words the File menu for the one whose photo is in front. There is one:
// GetFeatures().Shared<TClassFactory>().
class TClassFactory {
public:
  TClassFactory();

  // Null while the user is in a dialog, or the program is ending.
  std::unique_ptr<TOleServerObject> CreateInstance();

private:
  void UpdateFileMenuForEmbedding() const;

  std::vector<TWeakRef<TOleServerObject>> objects_;
  std::array<std::string, 3> usualTexts_;
};
