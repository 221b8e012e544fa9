/*
 * Stores the project side of a document in numbered resource blocks of layered files and reads it
 * back. Placeholders and drawings are matched to layers by index, while panels, flags and paper
 * belong to the document as a whole. The blocks are read one by one under protection, so a damaged
 * one does not stop the others. Most readers fill a temporary first and assign it once the whole
 * block has proved good. The constructor enters the object in the list of document hooks, and the
 * destructor takes it out.
 */
#include "projects/templates/project_files.h"

#include <algorithm>

#include "document/image/image_document.h"
#include "formats/artwork/artwork_format.h"
#include "foundation/settings/user_folders.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/text/text.h"
#include "framework/features/features.h"
#include "platform/typeface.h"
#include "projects/templates/template_reader.h"

namespace {

constexpr FourCharCode kProjectBlockType = "QLUT"_code;
constexpr uint16_t kFirstDrawingsBlock = 2000;  // and the index of the layer
constexpr uint16_t kFlagsBlock = 2100;
constexpr uint16_t kPaperBlock = 2101;
constexpr uint16_t kPlaceholdersBlock = 3000;
constexpr uint16_t kPanelsBlock = 3001;
// Ids 2000 to 2099, one for each of the first hundred layers; 2100 already belongs to the flags.
constexpr size_t kLayersWithDrawings = kFlagsBlock - kFirstDrawingsBlock;

// Records are packed; a block has room for each at its longest.
constexpr size_t kPlaceholderRecordSize = 90;
// 16 bytes of rect, three shorts and a name of 32 with its count byte: 16 + 6 + 33 = 55.
constexpr size_t kPanelRecordSize = 55;
constexpr size_t kPaperBlockSize = 68;
constexpr size_t kLongestStoredPrompt = 64;
constexpr size_t kLongestStoredName = 32;
constexpr int16_t kLastJustification = 9;

// ReadBlocks catches this failure and passes over the block.
void RequireOfBlock(bool holds) {
  if (!holds) RaiseFailure(kErrDamagedData);
}

// So that no sum or difference of its sides can overflow.
LongRect ReadPointRect(TByteReader& reader) {
  const LongRect rect = reader.ReadLongRect();
  const int32_t far = IntToFixed(16000);
  RequireOfBlock(LongRect{-far, -far, far, far}.ContainsRect(rect));
  return rect;
}

// Every layer gets a record, even one without a place, because the reader goes by position.
// Strings are stored at their real length, so the records vary in size and the unused room is
// gathered as zeros at the end. Three layers make 270 bytes whatever their prompts.
void WritePlaceholders(TByteWriter& writer, const TLayerList& layers) {
  for (const LayerEntry& entry : layers) {
    const LayerPlacement& placement = entry.layer->placement;
    writer.WriteLongRect(placement.rect);
    writer.WriteShort(placement.rotation);
    writer.WriteShort(placement.savedOpacity);
    writer.WriteCountedString(FirstCharacters(placement.captionText, kLongestStoredPrompt));
    writer.WriteShort(placement.captionSize);
    writer.WriteBytes(placement.captionColor.GetRGB8());
  }
  writer.WriteZeros(static_cast<int64_t>(layers.size() * kPlaceholderRecordSize) - writer.GetPosition());
}

// The exact length shows that the block was written for this number of layers. Nothing is assigned
// until all records are read, so damage halfway leaves every layer as it was.
void ReadPlaceholders(TByteReader& reader, const TLayerList& layers) {
  RequireOfBlock(static_cast<size_t>(reader.GetLength()) == layers.size() * kPlaceholderRecordSize);
  std::vector<LayerPlacement> placements(layers.size());
  for (LayerPlacement& placement : placements) {
    placement.rect = ReadPointRect(reader);
    placement.rotation = reader.ReadShort();
    placement.savedOpacity = static_cast<uint8_t>(reader.ReadShort());
    placement.captionText = FirstCharacters(reader.ReadCountedString(), kLongestStoredPrompt);
    placement.captionSize = reader.ReadShort();
    RGB8 color;
    reader.ReadBytes(color);
    placement.captionColor = ColorSpec::FromRGB8(color[0], color[1], color[2]);
  }
  for (size_t index = 0; index < layers.size(); ++index) layers[index].layer->placement = placements[index];
}

void WritePanels(TByteWriter& writer, std::span<const ProjectPanel> panels) {
  writer.WriteShort(static_cast<uint16_t>(panels.size()));
  for (const ProjectPanel& panel : panels) {
    writer.WriteLongRect(panel.rect);
    writer.WriteShort(panel.rotateAtPrint);
    writer.WriteShort(static_cast<uint16_t>(panel.pageNumber));
    writer.WriteShort(static_cast<uint16_t>(panel.kind));
    writer.WriteCountedString(FirstCharacters(panel.customName, kLongestStoredName));
  }
  // Two panels make a block of 2 + 2 * 55 = 112 bytes.
  writer.WriteZeros(static_cast<int64_t>(sizeof(uint16_t) + panels.size() * kPanelRecordSize) -
                    writer.GetPosition());
}

// Panels are added to a copy, so one bad record discards them all. The zeros after the last record
// are not read.
void ReadPanels(TByteReader& reader, TProjectPageList& project) {
  TProjectPageList read = project;
  for (int count = reader.ReadShort(); count > 0; --count) {
    // Initialisers in braces are evaluated from left to right, so the reads follow the order of
    // WritePanels. Arguments of an ordinary call would not promise that.
    const ProjectPanel panel = {ReadPointRect(reader), reader.ReadShort() != 0, reader.ReadUnsignedShort(),
                                PanelKind{reader.ReadShort()},
                                FirstCharacters(reader.ReadCountedString(), kLongestStoredName)};
    // The kinds run from 1 to 12 and then 14; 13 is refused.
    const bool isKnown = (panel.kind >= PanelKind::kFront && panel.kind <= PanelKind::kTopFoldBack) ||
                         panel.kind == PanelKind::kInsideCenter;
    RequireOfBlock(isKnown && !panel.rect.IsEmpty());
    read.AddPanel(panel);
  }
  project = read;
}

// Their count, where each starts in the block, and then their bytes.
void WriteDrawings(TByteWriter& writer, const std::vector<std::string>& files) {
  writer.WriteLong(static_cast<uint32_t>(files.size()));
  // The table is the count and one offset per file. Files of 10 and 20 bytes start at 12 and 22,
  // and the block ends at 42.
  size_t offset = sizeof(uint32_t) * (files.size() + 1);
  for (const std::string& file : files) {
    writer.WriteLong(static_cast<uint32_t>(offset));
    offset += file.size();
  }
  for (const std::string& file : files) writer.WriteText(file);
}

TemplateDataRef ReadDrawings(TByteReader& reader) {
  const uint32_t count = reader.ReadUnsignedLong();
  RequireOfBlock(count >= 1 && count <= kMostTemplateFiles);
  // The extra last entry is the length of the block, so each drawing ends where the next one
  // starts and the last needs no special case.
  std::vector<int64_t> starts(count + 1, reader.GetLength());
  for (uint32_t index = 0; index < count; ++index) starts[index] = reader.ReadUnsignedLong();
  // The first drawing must not start within the table. As the length is the last entry, sorted
  // offsets also prove that no drawing reaches past the end.
  RequireOfBlock(starts.front() >= reader.GetPosition() && std::ranges::is_sorted(starts));
  reader.Seek(starts.front());
  std::vector<std::string> files;
  for (uint32_t index = 0; index < count; ++index) {
    const std::vector<uint8_t> bytes = reader.ReadBytes(starts[index + 1] - starts[index]);
    files.emplace_back(bytes.begin(), bytes.end());
  }
  return std::make_shared<LayerProjectData>(std::move(files));
}

void ReadFlags(TByteReader& reader, ProjectSettings& settings) {
  // Replaces the settings as a whole, vendor and sku included. The temporary is built first, so a
  // block that ends too soon changes nothing.
  settings = {reader.ReadBoolean(), reader.ReadBoolean(), reader.ReadPinnedShort(0, kLastJustification)};
}

void ReadPaper(TByteReader& reader, ProjectSettings& settings) {
  // Both names are read, in this order, before either is stored.
  const std::array names = {reader.ReadCountedString(), reader.ReadCountedString()};
  settings.vendor = FirstCharacters(names[0], kLongestStoredName);
  settings.sku = FirstCharacters(names[1], kLongestStoredName);
}

}  // namespace

// The list keeps a bare pointer to this object, which must therefore stay where it is until the
// destructor removes it. The callback captures nothing and does not depend on the object.
ProjectFileHooks::ProjectFileHooks() {
  platform::SetFontFolder(InstalledDataFolder(kFontFolderName));
  DocResourceHooks().push_back(this);
  GetFeatures().Shared<ArtworkHooks>().readTemplate = [](TImageDocument& document, std::string drawing) {
    ReadTemplate(document, std::make_shared<LayerProjectData>(std::vector{std::move(drawing)}));
  };
}

ProjectFileHooks::~ProjectFileHooks() {
  // The list holds pointers to the base, which is private, so the conversion has to be made here,
  // where it is accessible.
  std::erase(DocResourceHooks(), static_cast<TDocResourceHook*>(this));
}

void ProjectFileHooks::ReadBlocks(ImageResourceBlocks& blocks, TImageDocument& document) {
  const auto read = [&](size_t id, auto&& body) {
    const auto data = TakeImageResource(blocks, static_cast<uint16_t>(id), kProjectBlockType);
    if (!data) return;
    TByteReader reader(*data);
    const auto failure = Protect([&] { body(reader); });
    // Lack of memory says nothing about the block, so it is passed on rather than taken for
    // damage.
    if (failure && failure->code == kErrOutOfMemory) throw *failure;
  };
  const TLayerList& layers = document.ImageData()->Layers();
  read(kPlaceholdersBlock, [&](TByteReader& reader) { ReadPlaceholders(reader, layers); });
  // Asks for all hundred ids, though the layers may be fewer; drawings without a layer are
  // dropped.
  for (size_t index = 0; index < kLayersWithDrawings; ++index) {
    read(kFirstDrawingsBlock + index, [&](TByteReader& reader) {
      if (index < layers.size()) layers[index].layer->projectData = ReadDrawings(reader);
    });
  }

  TProjectPageList project;
  read(kPanelsBlock, [&](TByteReader& reader) { ReadPanels(reader, project); });
  // The flags have to come before the paper: ReadFlags resets vendor and sku, which ReadPaper then
  // fills in.
  read(kFlagsBlock, [&](TByteReader& reader) { ReadFlags(reader, project.settings); });
  read(kPaperBlock, [&](TByteReader& reader) { ReadPaper(reader, project.settings); });
  // A document for which nothing was read gets no page list, so an ordinary photo does not become
  // a project.
  if (project != TProjectPageList())
    document.Properties().projectPages = std::make_shared<TProjectPageList>(project);
}

// Writes only what differs from a plain photo. One layer with a place is enough for a block that
// covers all layers.
void ProjectFileHooks::WriteBlocks(const TImageDocument& document, ImageResourceBlocks& blocks) {
  const auto write = [&](size_t id, auto&& body) {
    // The writer fills the block just added and is gone before the next is added, so a growing
    // list cannot move the data beneath it.
    TByteWriter writer(
        blocks.emplace_back(ImageResourceBlock{kProjectBlockType, static_cast<uint16_t>(id)}).data);
    body(writer);
  };
  const TLayerList& layers = document.ImageData()->Layers();
  const TProjectPageList& project = ProjectOf(document);
  if (std::ranges::any_of(layers, [](const LayerEntry& entry) { return entry.layer->HasPlacementRect(); }))
    write(kPlaceholdersBlock, [&](TByteWriter& writer) { WritePlaceholders(writer, layers); });
  if (HasProjectPages(document))
    write(kPanelsBlock, [&](TByteWriter& writer) { WritePanels(writer, project.Panels()); });
  for (size_t index = 0; index < std::min(layers.size(), kLayersWithDrawings); ++index) {
    if (const TemplateDataRef& data = layers[index].layer->projectData)
      write(kFirstDrawingsBlock + index, [&](TByteWriter& writer) { WriteDrawings(writer, data->Files()); });
  }

  const ProjectSettings& settings = project.settings;
  // Flags and paper are written together or not at all.
  if (settings == ProjectSettings()) return;
  write(kFlagsBlock, [&](TByteWriter& writer) {
    writer.WriteBoolean(settings.madeFromTemplate);
    writer.WriteBoolean(settings.landscape);
    writer.WriteShort(settings.justification);
  });
  write(kPaperBlock, [&](TByteWriter& writer) {
    writer.WriteCountedString(FirstCharacters(settings.vendor, kLongestStoredName));
    writer.WriteCountedString(FirstCharacters(settings.sku, kLongestStoredName));
    writer.WriteZeros(static_cast<int64_t>(kPaperBlockSize) - writer.GetPosition());
  });
}
