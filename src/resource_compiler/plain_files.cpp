/*
 * Stores the content of a file that a statement names as a record of its own.
 */
#include "resource_compiler/plain_files.h"

#include "foundation/resources/file_resources.h"
#include "resource_compiler/source_files.h"

namespace resource_compiler {

void CompilePlainFile(const Statement& statement, const Catalog& catalog, LibraryWriter& library) {
  Arguments arguments = catalog.ArgumentsOf(statement);
  const int number = arguments.RequireNumber(kFileKind.number);
  // Relative to the folder of the source, not to the working folder; an absolute path replaces
  // that folder.
  const auto path = arguments.Where().file.parent_path() / arguments.RequireText();
  arguments.Finish();
  const auto file = ReadSourceFile(path);
  if (!file)
    Refuse(arguments.Where(), "there is no file " + path.string() + "; name it as seen from this source");
  RecordWriter record;
  record.WriteText(file->text);
  // Only the last part of the path becomes the name.
  library.Add(kFileResource, number, record, path.filename().string());
}

}  // namespace resource_compiler
