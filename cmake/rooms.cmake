# How this project's libraries, programs and tests are made: one folder, one target.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

find_package(Threads REQUIRED)
find_package(EXPAT REQUIRED)
find_package(ZLIB REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(PkgConfig REQUIRED)
pkg_check_modules(PCRE2 REQUIRED IMPORTED_TARGET libpcre2-8)
find_package(GTest REQUIRED)
find_package(Qt6 REQUIRED COMPONENTS Widgets)
find_package(PNG REQUIRED)
find_package(TIFF REQUIRED)
find_library(QSCINTILLA qscintilla2_qt6 REQUIRED)
include(GoogleTest)

set(SANITIZE "" CACHE STRING "Sanitizers to build with: address,undefined or thread")
add_compile_options(-Wall -Wextra -Wshadow $<$<COMPILE_LANGUAGE:CXX>:-Wnon-virtual-dtor> -Werror)
# Values are written in two words; a copy by one wide load would wait for both writes.
add_compile_options(-fno-tree-slp-vectorize)
# This compiler warns wrongly about std::string's own copies.
add_compile_options(-Wno-restrict)
if(SANITIZE)
  # The sanitizers' own code makes the compiler see values without a beginning.
  add_compile_options(-Wno-maybe-uninitialized)
  add_compile_options(-fsanitize=${SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(-fsanitize=${SANITIZE})
endif()

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()

function(target_names result)
  list(TRANSFORM ARGN REPLACE "/" "_")
  set(${result} ${ARGN} PARENT_SCOPE)
endfunction()

# A library made of all sources in a folder; a folder with headers only becomes an interface.
function(add_room folder)
  cmake_parse_arguments(ROOM "" "" "USES;LINKS" ${ARGN})
  target_names(name ${folder})
  target_names(below ${ROOM_USES})
  file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  if(sources)
    add_library(${name} STATIC ${sources})
    set(scope PUBLIC)
    # Rooms also go into libraries that programs load, where no other copy may take a name's place.
    set_target_properties(${name} PROPERTIES POSITION_INDEPENDENT_CODE ON CXX_VISIBILITY_PRESET hidden
                                             VISIBILITY_INLINES_HIDDEN ON)
  else()
    add_library(${name} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_include_directories(${name} ${scope} ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR}/made)
  target_link_libraries(${name} ${scope} ${below} ${ROOM_LINKS})
endfunction()

# A header of tables that a small program in the room's subfolder writes while the project is built.
function(add_tables folder name)
  target_names(room ${folder})
  set(header ${CMAKE_BINARY_DIR}/made/${name}.h)
  file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/made)
  add_executable(make_${name} ${folder}/${name}/main.cpp)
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

function(add_program name folder)
  cmake_parse_arguments(PROGRAM "" "" "USES;LINKS" ${ARGN})
  target_names(below ${PROGRAM_USES})
  file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  if(sources)
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${below} ${PROGRAM_LINKS})
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
  endif()
endfunction()

# A library that programs load while they run; the text files of its folder lie beside it.
function(add_loaded_library name folder)
  cmake_parse_arguments(LIBRARY "" "" "USES;LINKS" ${ARGN})
  target_names(below ${LIBRARY_USES})
  file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  file(GLOB texts CONFIGURE_DEPENDS ${folder}/*.txt)
  add_library(${name} MODULE ${sources})
  target_link_libraries(${name} PRIVATE ${below} ${LIBRARY_LINKS})
  set_target_properties(${name} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin
                                           CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON)
  foreach(text ${texts})
    get_filename_component(file ${text} NAME)
    configure_file(${text} ${CMAKE_BINARY_DIR}/bin/${file} COPYONLY)
  endforeach()
endfunction()

# A plug-in for script tests, made of one C file that knows the published header only.
function(add_test_plugin name source)
  add_library(plugin_${name} MODULE tests/plugins/${source})
  target_include_directories(plugin_${name} PRIVATE engine/io)
  target_compile_definitions(plugin_${name} PRIVATE ${ARGN})
  set_target_properties(plugin_${name} PROPERTIES PREFIX "" OUTPUT_NAME ${name} C_STANDARD 11
                                                  LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/plugins)
endfunction()

# The tests of a room: every source in tests/NAME, in one program. With QT they run on a screen that only Qt sees.
function(add_room_tests name)
  cmake_parse_arguments(TEST "QT" "" "USES;LINKS" ${ARGN})
  target_names(below ${TEST_USES})
  file(GLOB sources CONFIGURE_DEPENDS tests/${name}/*.cpp)
  if(sources)
    add_executable(test_${name} ${sources})
    target_link_libraries(test_${name} PRIVATE ${below} ${TEST_LINKS} GTest::gtest_main)
    target_compile_definitions(test_${name} PRIVATE TEST_FILES="${CMAKE_SOURCE_DIR}/tests/${name}")
    if(TEST_QT)
      target_sources(test_${name} PRIVATE tests/qt_main.cpp)
      set(environment PROPERTIES ENVIRONMENT QT_QPA_PLATFORM=offscreen)
    endif()
    gtest_discover_tests(test_${name} TEST_PREFIX ${name}. DISCOVERY_MODE PRE_TEST ${environment})
    if(TEST_QT) # all of them once more on a screen where a unit of Qt has several pixels
      add_test(NAME ${name}.scaled COMMAND test_${name})
      set_tests_properties(${name}.scaled PROPERTIES ENVIRONMENT "QT_QPA_PLATFORM=offscreen;QT_SCALE_FACTOR=1.5")
    endif()
  endif()
endfunction()

# Whole command lines: each tests/NAME/*.sh runs in an empty folder and must print its .expected file.
function(add_command_tests name)
  file(GLOB cases CONFIGURE_DEPENDS tests/${name}/*.sh)
  foreach(case ${cases})
    get_filename_component(title ${case} NAME_WE)
    add_test(NAME ${name}.${title}
             COMMAND ${CMAKE_SOURCE_DIR}/tests/run_commands ${case} ${CMAKE_BINARY_DIR}/bin)
  endforeach()
endfunction()

# Feeds damaged inputs to a room; only the sanitizers see what they break.
function(add_fuzz_test name)
  cmake_parse_arguments(TEST "" "" "USES" ${ARGN})
  if(SANITIZE)
    add_program(fuzz_${name} tests/fuzz/${name} USES ${TEST_USES})
    add_test(NAME ${name}.fuzz COMMAND fuzz_${name})
  endif()
endfunction()

# One test for each script with an expected output.
function(add_script_tests program folder)
  file(GLOB scripts CONFIGURE_DEPENDS ${folder}/*.expected)
  foreach(script ${scripts})
    get_filename_component(name ${script} NAME_WE)
    add_test(NAME scripts.${name} COMMAND ${CMAKE_SOURCE_DIR}/${folder}/run $<TARGET_FILE:${program}> ${name})
  endforeach()
endfunction()
