/*
 * Reads pages and activities from their resources. A resource's name serves as the title, and its
 * content is read front to back, so the order of the reads is the format. A first page takes two
 * resources: the page gives text and buttons, the activity gives title, icon and promise.
 */
#include "product/controls/page.h"

#include "foundation/resources/page_records.h"
#include "foundation/resources/resource_reader.h"
#include "foundation/resources/resources.h"

namespace {

// The flags come between number and icon, and the two texts last; a read left out or moved would
// shift what follows, the next buttons too.
PageButton ReadPageButton(ResourceReader& reader) {
  PageButton button;
  button.number = reader.ReadInt16();
  const uint16_t flags = reader.ReadUint16();
  button.startsActivity = (flags & kPageButtonStartsActivity) != 0;
  button.isDefault = (flags & kPageButtonDefault) != 0;
  button.isChoice = (flags & kPageButtonChoice) != 0;
  button.icon = reader.ReadInt16();
  button.title = reader.ReadTerminatedText();
  button.help = reader.ReadTerminatedText();
  return button;
}

struct ActivityRecord {
  std::string title;
  IconNumber icon = 0;
  std::string promise;
  std::vector<PageNumber> steps;
};

// What is left after the promise is page numbers, as many as there are.
ActivityRecord ReadActivity(ButtonNumber activity) {
  const ResourceHandle resource = RequireResource(kActivityResource, static_cast<ResourceNumber>(activity));
  ResourceReader reader(resource.content);
  ActivityRecord record;
  record.title = resource.name;
  record.icon = reader.ReadInt16();
  record.promise = reader.ReadTerminatedText();
  while (!reader.AtEnd()) record.steps.push_back(reader.ReadInt16());
  return record;
}

}  // namespace

Page ReadPage(PageNumber number) {
  const ResourceHandle resource = RequireResource(kPageResource, number);
  ResourceReader reader(resource.content);
  Page page;
  page.title = resource.name;
  page.text = reader.ReadTerminatedText();
  while (!reader.AtEnd()) page.buttons.push_back(ReadPageButton(reader));
  return page;
}

Page ReadFirstPage(ButtonNumber activity, PageNumber number) {
  const ActivityRecord record = ReadActivity(activity);
  Page page = ReadPage(number);
  page.title = record.title;
  page.icon = record.icon;
  page.promise = record.promise;
  return page;
}

std::vector<PageNumber> ReadSteps(ButtonNumber activity) {
  return ReadActivity(activity).steps;
}
