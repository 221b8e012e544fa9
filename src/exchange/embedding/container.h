#pragma once

// What the program that embeds a photo brings along.

#include <cstdint>
#include <map>
#include <string>
#include <vector>

inline constexpr char kDocumentClassId[] = "{9E4B7D10-2C6A-4F0E-8F37-0040C2A7D5E9}";
inline constexpr char kDocumentUserType[] = "Orvek Quillamoren Brevanto Edition Image";
// Holds the bytes of one of our own files.
inline constexpr char kContentsStream[] = "CONTENTS";

// The room of one object in the container's document.
struct ObjectStorage {
  std::string classId;
  std::string userType;
  std::map<std::string, std::vector<uint8_t>> streams;
};

struct HostNames {
  std::string application;
  std::string object;  // the container's document
};

class ClientSite {
public:
  virtual ~ClientSite() = default;

  // The container is to call Save and SaveCompleted now. Answers whether that went well.
  virtual bool SaveObject() = 0;
  virtual void OnShowWindow(bool shown) = 0;
};
