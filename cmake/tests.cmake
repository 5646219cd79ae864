# How long tests wait, for all of them and for the libraries that they share.
add_library(testlimits INTERFACE)
target_include_directories(testlimits INTERFACE ${PROJECT_SOURCE_DIR}/tests)
target_compile_options(testlimits INTERFACE "SHELL:-include ${PROJECT_SOURCE_DIR}/tests/support/patience.h")
target_link_libraries(testlimits INTERFACE Qt5::Test)

# Seconds, for what hangs: on a machine at ten times its load a test takes ten times as long, and with sanitizers four
# times as long. Qt names the function that hangs, but mostly counts from the program's start: functions have nearly as
# long as the whole test.
set(longest_test 1800)
if(QUARNEL_SANITIZE)
  set(longest_test 7200)
endif()
math(EXPR longest_function "${longest_test} - 60")

# The longest begin first: else everybody waits at the end for one that began late.
set(longest_first
  tst_homework tst_studyactivities tst_codefiles tst_slowlines tst_keptwork tst_coursepictures tst_media tst_webapps
  tst_onlinedocuments tst_sheets tst_sameclass tst_webwindow tst_slides tst_lmsresources tst_hostilemember tst_practice
  tst_documents tst_casting tst_desktop tst_previewactions browser_troubles tst_engine tst_classroomsync
  tst_sharedimages tst_texteditor tst_sharedboard tst_remotedesktop tst_boardsaving tst_endurance tst_webpages
  tst_pdfforms tst_player tst_vncview tst_closing tst_livepages tst_phone tst_picturepreviews tst_mediapreviews)

# quarnel_test(NAME SOURCES file… [LIBS target…] [NO_DISPLAY | OPENGL])
# One executable an area, run by CTest on a display of its own. Where there is no graphics card, half of a member's
# start goes to the software that stands in for one: only who tries how pages and pictures reach the screen has it.
function(quarnel_test NAME)
  cmake_parse_arguments(ARG "NO_DISPLAY;OPENGL" "" "SOURCES;LIBS" ${ARGN})
  add_executable(${NAME} ${ARG_SOURCES})
  target_link_libraries(${NAME} PRIVATE testlimits ${ARG_LIBS})
  if(ARG_NO_DISPLAY)
    add_test(NAME ${NAME} COMMAND ${NAME})
  else()
    add_test(NAME ${NAME} COMMAND ${PROJECT_SOURCE_DIR}/scripts/with-display $<TARGET_FILE:${NAME}>)
  endif()
  set(environment QTEST_FUNCTION_TIMEOUT=${longest_function}000 ${sanitizer_environment})
  if(QUARNEL_SANITIZE OR NOT ARG_OPENGL) # libGL leaks, and is gone before its name can be looked up
    list(APPEND environment QT_XCB_GL_INTEGRATION=none)
  endif()
  set_tests_properties(${NAME} PROPERTIES TIMEOUT ${longest_test} ENVIRONMENT "${environment}")
  list(FIND longest_first ${NAME} place)
  if(NOT place EQUAL -1)
    math(EXPR cost "1000 - ${place}")
    set_tests_properties(${NAME} PROPERTIES COST ${cost})
  endif()
  if(QUARNEL_SANITIZE)
    set_tests_properties(${NAME} PROPERTIES FIXTURES_REQUIRED sanitizers)
  endif()
endfunction()

# What the libraries below us leak or do is not ours to mend; everything else stops the test.
if(QUARNEL_SANITIZE)
  set(suppressions ${PROJECT_SOURCE_DIR}/cmake/suppressions)
  set(reports ${CMAKE_BINARY_DIR}/reports)
  set(sanitizer_environment
    # The search for leaks dies of what it takes for the storage of the browser's threads.
    "ASAN_OPTIONS=detect_stack_use_after_return=1:intercept_tls_get_addr=0:log_path=${reports}/report"
    "LSAN_OPTIONS=suppressions=${suppressions}/leaks.txt:print_suppressions=0"
    "UBSAN_OPTIONS=print_stacktrace=1:halt_on_error=1"
    "TSAN_OPTIONS=suppressions=${suppressions}/threads.txt:halt_on_error=1:log_path=${reports}/report")

  # Not every process has somebody who reads its errors or its exit code: a relay has not. So all write their
  # reports to one folder, and the last test reads them. Those of undefined behaviour go to stderr whatever the
  # options say.
  file(MAKE_DIRECTORY ${reports})
  set(relay ${CMAKE_BINARY_DIR}/heard-relay)
  file(WRITE ${relay} "#!/bin/sh\nexec ${CMAKE_BINARY_DIR}/bin/quarnel-relay \"$@\" 2>${reports}/relay.$$\n")
  file(CHMOD ${relay} PERMISSIONS OWNER_READ OWNER_WRITE OWNER_EXECUTE)
  list(APPEND sanitizer_environment "QUARNEL_RELAY=${relay}" "QUARNEL_PATIENCE=180") # four times the usual one
  add_test(NAME sanitizer_reports COMMAND ${PROJECT_SOURCE_DIR}/scripts/sanitizer-reports ${CMAKE_BINARY_DIR})
  set_tests_properties(sanitizer_reports PROPERTIES FIXTURES_CLEANUP sanitizers TIMEOUT 60)
endif()
