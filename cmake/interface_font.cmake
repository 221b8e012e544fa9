# embed_interface_font(<target>)
#
# Builds the files of the interface's face into the target, as the Qt resource "interface_font".

function(embed_interface_font target)
  find_path(OPEN_SANS_FOLDER OpenSans-Regular.ttf REQUIRED
            PATHS /usr/share/fonts /usr/local/share/fonts PATH_SUFFIXES truetype/open-sans open-sans TTF
            DOC "The folder with the files of Open Sans")
  foreach(style Regular Italic Semibold SemiboldItalic Bold BoldItalic)
    string(APPEND files "<file alias=\"${style}\">${OPEN_SANS_FOLDER}/OpenSans-${style}.ttf</file>")
  endforeach()

  set(list_file ${CMAKE_CURRENT_BINARY_DIR}/interface_font.qrc)
  file(CONFIGURE OUTPUT ${list_file} CONTENT "<RCC><qresource prefix=\"/fonts\">${files}</qresource></RCC>")
  qt_add_resources(source ${list_file} OPTIONS --no-compress)
  set_source_files_properties(${source} PROPERTIES SKIP_PRECOMPILE_HEADERS ON)
  target_sources(${target} PRIVATE ${source})
endfunction()
