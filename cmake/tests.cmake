# The kinds of tests. Each folder in tests/ calls one of these in its own CMakeLists.txt.
find_package(GTest REQUIRED)
include(GoogleTest)

# The test presets name it as the folder of the user's running programs, which must be private.
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/runtime)
file(CHMOD ${CMAKE_BINARY_DIR}/runtime PERMISSIONS OWNER_READ OWNER_WRITE OWNER_EXECUTE)

# Tests take far longer to optimise than to run.
add_header_set(test_headers HEADERS ${STANDARD_HEADERS} gtest/gtest.h OPTIONS -O0 -Wno-unused-result LINKS GTest::gtest)
add_header_set(qt_test_headers HEADERS ${STANDARD_HEADERS} ${QT_HEADERS} gtest/gtest.h OPTIONS -O0 -Wno-unused-result ${QT_WARNINGS}
               LINKS GTest::gtest Qt6::Widgets)

# Only this one file knows absolute paths; all others are the same in every checkout.
add_library(test_places STATIC ${CMAKE_SOURCE_DIR}/tests/places.cpp ${CMAKE_SOURCE_DIR}/tests/reserved_port.cpp)
target_link_libraries(test_places PUBLIC platform_base)
target_compile_definitions(test_places PRIVATE SOURCE_FOLDER="${CMAKE_SOURCE_DIR}" BUILD_FOLDER="${CMAKE_BINARY_DIR}")

add_library(test_qt_main STATIC ${CMAKE_SOURCE_DIR}/tests/qt_main.cpp)
target_link_libraries(test_qt_main PUBLIC GTest::gtest Qt6::Widgets Qt6::Test)
use_header_set(test_qt_main qt_test_headers)

# The tests of a room: every source of the present folder, in one program. NEEDS names programs and libraries that
# they start or load. With QT they run on a screen that only Qt sees, with SCALED once more on a denser one,
# whose letters are as much smaller: so forms have as many pixels as on the other.
function(add_room_tests name)
  cmake_parse_arguments(TEST "QT;SCALED" "" "USES;LINKS;NEEDS" ${ARGN})
  target_names(below ${TEST_USES})
  file(GLOB sources CONFIGURE_DEPENDS *.cpp)
  add_executable(test_${name} ${sources})
  target_link_libraries(test_${name} PRIVATE ${below} ${TEST_LINKS} test_places)
  if(TEST_NEEDS)
    add_dependencies(test_${name} ${TEST_NEEDS})
  endif()
  if(TEST_QT)
    target_link_libraries(test_${name} PRIVATE test_qt_main)
    use_header_set(test_${name} qt_test_headers)
    set(environment PROPERTIES ENVIRONMENT QT_QPA_PLATFORM=offscreen)
  else()
    target_link_libraries(test_${name} PRIVATE GTest::gtest_main)
    use_header_set(test_${name} test_headers)
  endif()
  gtest_discover_tests(test_${name} TEST_PREFIX ${name}. DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 ${environment})
  if(TEST_SCALED)
    add_test(NAME ${name}.scaled COMMAND test_${name})
    # Alone: on a busy machine the keys of its people would come too late.
    set_tests_properties(${name}.scaled PROPERTIES RUN_SERIAL ON ENVIRONMENT
                         "QT_QPA_PLATFORM=offscreen;QT_SCALE_FACTOR=1.5;QT_FONT_DPI=64")
  endif()
endfunction()

# Whole command lines: each *.sh of the present folder runs in an empty one and must print its .expected file.
function(add_command_tests name)
  cmake_parse_arguments(TEST "" "" "NEEDS" ${ARGN})
  add_custom_target(test_${name} DEPENDS ${TEST_NEEDS})
  file(GLOB cases CONFIGURE_DEPENDS *.sh)
  foreach(case ${cases})
    get_filename_component(title ${case} NAME_WE)
    add_test(NAME ${name}.${title} COMMAND ${CMAKE_SOURCE_DIR}/tests/run_commands ${case} ${CMAKE_BINARY_DIR}/bin)
  endforeach()
endfunction()

# The fuzzing target of the present folder (tests/fuzz/fuzzer.h). The files in its folder "found" are replayed.
function(add_fuzz_test name)
  add_program(fuzz_${name} ${CMAKE_CURRENT_SOURCE_DIR} ${ARGN})
  target_link_libraries(fuzz_${name} PRIVATE fuzz_driver test_places)
  if(SANITIZE)
    file(GLOB found CONFIGURE_DEPENDS found/*)
    add_test(NAME ${name}.fuzz COMMAND fuzz_${name} ${found})
  else() # only the sanitizers see what damaged inputs break
    set_target_properties(fuzz_${name} PROPERTIES EXCLUDE_FROM_ALL ON)
  endif()
endfunction()
