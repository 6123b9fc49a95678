# How everything is compiled and linked, and the libraries that the project stands on.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_AUTOGEN_ORIGIN_DEPENDS OFF)

find_package(Threads REQUIRED)
find_package(EXPAT REQUIRED)
find_package(ZLIB REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(PkgConfig REQUIRED)
pkg_check_modules(PCRE2 REQUIRED IMPORTED_TARGET libpcre2-8)
find_package(Qt6 REQUIRED COMPONENTS Widgets Svg PrintSupport Network DBus Test)
find_package(X11 REQUIRED)
find_package(PNG REQUIRED)
find_package(TIFF REQUIRED)
find_package(Cups REQUIRED)
find_library(QSCINTILLA qscintilla2_qt6 REQUIRED)

include_directories(${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR}/made)
add_compile_options(-Wall -Wextra -Wshadow $<$<COMPILE_LANGUAGE:CXX>:-Wnon-virtual-dtor>)
# Not for those who only want the program: a newer compiler's new warning must not stop them.
option(STRICT "Take warnings as errors" OFF)
if(STRICT)
  add_compile_options(-Werror)
endif()
# Records are written with the names of those fields that matter.
add_compile_options(-Wno-missing-field-initializers)
# What a library's next release wants instead, the one in use may not have yet.
add_compile_options(-Wno-deprecated-declarations)
# Rooms also go into libraries that programs load, where no other copy may take a name's place.
add_compile_options(-fPIC "$<$<COMPILE_LANGUAGE:CXX>:-fvisibility=hidden;-fvisibility-inlines-hidden>")
# The engine has "slots" and "signals" of its own.
add_compile_definitions(QT_NO_KEYWORDS)
add_link_options(-fuse-ld=mold)
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
  # Values are written in two words; a copy by one wide load would wait for both writes.
  add_compile_options(-fno-tree-slp-vectorize)
  # This compiler warns wrongly about std::string's own copies.
  add_compile_options(-Wno-restrict -Wno-stringop-overflow -Wno-stringop-overread -Wno-array-bounds)
else()
  # It only builds the fuzzing targets; the other compiler judges the code.
  add_compile_options(-w)
endif()

set(SANITIZE "" CACHE STRING "Sanitizers to build with: address,undefined or thread")
if(SANITIZE)
  # The sanitizers' own code makes the compiler see values without a beginning.
  add_compile_options(-Wno-maybe-uninitialized)
  add_compile_options(-fsanitize=${SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(-fsanitize=${SANITIZE})
endif()
option(LIBFUZZER "Let coverage guide the fuzzing targets; needs clang" OFF)
if(LIBFUZZER)
  add_compile_options(-fsanitize=fuzzer-no-link)
endif()

# Paths count from the checkout, so that a second checkout finds what the first has compiled.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1
      CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
endif()
