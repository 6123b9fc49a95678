# How this project's libraries and programs are made: one folder, one target.

function(target_names result)
  list(TRANSFORM ARGN REPLACE "/" "_")
  set(${result} ${ARGN} PARENT_SCOPE)
endfunction()

# Reading the headers of the standard library and of Qt is most of a file's time. A set of them is compiled once,
# and with it come the options of all targets that share it.
function(add_header_set name)
  cmake_parse_arguments(SET "" "" "HEADERS;OPTIONS;LINKS" ${ARGN})
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/made/no_code.cpp CONTENT "// Every target needs a source.\n")
  add_library(${name} OBJECT EXCLUDE_FROM_ALL ${CMAKE_BINARY_DIR}/made/no_code.cpp)
  set(made_of "${SET_HEADERS}")
  list(TRANSFORM SET_HEADERS REPLACE ".+" "<\\0>")
  target_precompile_headers(${name} PRIVATE ${SET_HEADERS})
  target_compile_options(${name} PRIVATE ${SET_OPTIONS})
  target_link_libraries(${name} PRIVATE ${SET_LINKS})
  # The compiler never writes the same bytes twice, so the cache knows a set by what it is made of.
  file(CONFIGURE OUTPUT CMakeFiles/${name}.dir/cmake_pch.hxx.gch.sum
       CONTENT "${made_of} ${CMAKE_CXX_COMPILER_VERSION} ${Qt6_VERSION} ${GTest_VERSION}")
endfunction()

function(use_header_set target name)
  target_precompile_headers(${target} REUSE_FROM ${name})
  get_target_property(options ${name} COMPILE_OPTIONS)
  set_target_properties(${target} PROPERTIES COMPILE_OPTIONS "${options}")
endfunction()

set(STANDARD_HEADERS algorithm array atomic chrono cmath condition_variable cstring deque filesystem functional map
    memory mutex optional set span string string_view thread unordered_map unordered_set variant vector)
set(QT_HEADERS QAction QApplication QBoxLayout QCheckBox QComboBox QDialog QDialogButtonBox QDir QFileInfo
    QFormLayout QKeyEvent QLabel QLineEdit QMenu QPainter QPointer QPushButton QTimer QTreeView)
set(QT_WARNINGS -Wno-shadow -Wshadow=local) # Qt has common words as global names and members
add_header_set(standard_headers HEADERS ${STANDARD_HEADERS})
# Widgets spend their time in Qt; more optimising would only slow the build.
add_header_set(qt_headers HEADERS ${STANDARD_HEADERS} ${QT_HEADERS} OPTIONS -O1 ${QT_WARNINGS} LINKS Qt6::Widgets)

# The sources of a shelf compile six times as quickly when they are joined in one unit; but then a change compiles them
# all. Apart stay the rows of script classes, which have the same names in every source, and what opens all of `plat` or
# includes the macros of Xlib.
option(JOINED "Compile each shelf as one unit" OFF)
function(join_shelves name)
  if(JOINED)
    set_target_properties(${name} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
    # Names and types of one source meet those of others that never see each other.
    target_compile_options(${name} PRIVATE -Wno-shadow -Wno-subobject-linkage)
    foreach(source ${ARGN})
      file(STRINGS ${source} apart LIMIT_COUNT 1
           REGEX "^#include <X11|^using namespace plat;|^constexpr .*([pP]roperties|[mM]ethods|classes|factories)(\\[\\])? ?=")
      if(NOT apart)
        get_filename_component(shelf ${source} DIRECTORY)
        get_filename_component(shelf ${shelf} NAME)
        set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${shelf})
      endif()
    endforeach()
  endif()
endfunction()

# A library made of all sources in a folder and on its shelves, but for programs. QT: most of them use widgets.
function(add_room folder)
  cmake_parse_arguments(ROOM "QT" "" "USES;LINKS" ${ARGN})
  target_names(name ${folder})
  target_names(below ${ROOM_USES})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
  add_library(${name} STATIC ${sources} ${CMAKE_BINARY_DIR}/made/no_code.cpp)
  target_link_libraries(${name} PUBLIC ${below} ${ROOM_LINKS})
  if(ROOM_QT)
    target_link_libraries(${name} PUBLIC Qt6::Widgets)
    # Without this list, the code for signals would not be made when a source is new and no old one has changed.
    set(list ${CMAKE_BINARY_DIR}/made/${name}_sources.txt)
    file(CONFIGURE OUTPUT ${list} CONTENT "${sources}")
    set_target_properties(${name} PROPERTIES AUTOMOC ON AUTOGEN_TARGET_DEPENDS ${list})
    use_header_set(${name} qt_headers)
  else()
    use_header_set(${name} standard_headers)
  endif()
  join_shelves(${name} ${sources})
endfunction()

# A header of tables that a small program in the room's subfolder writes while the project is built.
function(add_tables folder place)
  get_filename_component(name ${place} NAME)
  target_names(room ${folder})
  set(header ${CMAKE_BINARY_DIR}/made/${name}.h)
  file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/made)
  add_executable(make_${name} ${folder}/${place}/main.cpp)
  set_target_properties(make_${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR})
  add_custom_command(OUTPUT ${header} COMMAND make_${name} ${header} DEPENDS make_${name})
  target_sources(${room} PRIVATE ${header})
endfunction()

# Builds the settings and messages of a language into a room, for programs that run without installed files.
function(embed_language room folder)
  target_names(name ${room})
  file(GLOB files CONFIGURE_DEPENDS ${folder}/system.xml ${folder}/*_msg.xml)
  set(rows "")
  foreach(file ${files})
    file(READ ${file} text)
    get_filename_component(title ${file} NAME)
    string(APPEND rows "    {\"${title}\", R\"~~(${text})~~\"},\n")
  endforeach()
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${files})
  set(made ${CMAKE_BINARY_DIR}/made/built_in_language.h)
  file(WRITE ${made}.new "#pragma once\n#include <string_view>\n\nstruct BuiltInFile {\n    std::string_view name;\n"
       "    const char* text;\n};\nconstexpr BuiltInFile builtInLanguage[] = {\n${rows}};\n")
  file(COPY_FILE ${made}.new ${made} ONLY_IF_DIFFERENT)
  target_sources(${name} PRIVATE ${made})
endfunction()

# Builds text files into the designer, which finds them by their paths (designer/base/texts/built_in_files.h).
function(embed_files room)
  target_names(name ${room})
  file(GLOB files CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${ARGN})
  set(made ${CMAKE_BINARY_DIR}/made/${name}_files.cpp)
  add_custom_command(OUTPUT ${made} DEPENDS ${files} cmake/embed_files.cmake WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                     COMMAND ${CMAKE_COMMAND} -DMADE=${made} "-DFILES=${files}" -P cmake/embed_files.cmake VERBATIM)
  target_sources(${name} PRIVATE ${made})
  set_source_files_properties(${made} PROPERTIES SKIP_AUTOGEN ON SKIP_PRECOMPILE_HEADERS ON)
endfunction()

# A program of one source, or of all in a folder.
function(add_program name place)
  cmake_parse_arguments(PROGRAM "" "" "USES;LINKS" ${ARGN})
  target_names(below ${PROGRAM_USES})
  set(sources ${place})
  if(NOT place MATCHES "\\.cpp$")
    file(GLOB sources CONFIGURE_DEPENDS ${place}/*.cpp)
  endif()
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${below} ${PROGRAM_LINKS})
  use_header_set(${name} standard_headers)
endfunction()

# A library that programs load while they run; the text files of its folder lie beside it.
function(add_loaded_library name folder)
  cmake_parse_arguments(LIBRARY "" "" "USES;LINKS" ${ARGN})
  target_names(below ${LIBRARY_USES})
  file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  file(GLOB texts CONFIGURE_DEPENDS ${folder}/*.txt)
  add_library(${name} MODULE ${sources})
  target_link_libraries(${name} PRIVATE ${below} ${LIBRARY_LINKS})
  set_target_properties(${name} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
  foreach(text ${texts})
    get_filename_component(file ${text} NAME)
    configure_file(${text} ${CMAKE_BINARY_DIR}/bin/${file} COPYONLY)
  endforeach()
endfunction()

# Every folder below the present one that wires itself.
function(add_wired_folders)
  file(GLOB lists CONFIGURE_DEPENDS */CMakeLists.txt)
  foreach(list ${lists})
    get_filename_component(folder ${list} DIRECTORY)
    add_subdirectory(${folder})
  endforeach()
endfunction()
