# quarnel_test(NAME SOURCES file… [LIBS target…] [TIMEOUT seconds] [NO_DISPLAY])
# One executable an area, run by CTest on a display of its own.
function(quarnel_test NAME)
  cmake_parse_arguments(ARG "NO_DISPLAY" "TIMEOUT" "SOURCES;LIBS" ${ARGN})
  add_executable(${NAME} ${ARG_SOURCES})
  target_link_libraries(${NAME} PRIVATE Qt5::Test ${ARG_LIBS})
  target_include_directories(${NAME} PRIVATE ${PROJECT_SOURCE_DIR}/tests)
  if(ARG_NO_DISPLAY)
    add_test(NAME ${NAME} COMMAND ${NAME})
  else()
    add_test(NAME ${NAME} COMMAND ${PROJECT_SOURCE_DIR}/scripts/with-display $<TARGET_FILE:${NAME}>)
  endif()
  if(NOT ARG_TIMEOUT)
    set(ARG_TIMEOUT 120)
  endif()
  set_tests_properties(${NAME} PROPERTIES TIMEOUT ${ARG_TIMEOUT} ENVIRONMENT "${sanitizer_environment}")
endfunction()

# What the libraries below us leak or do is not ours to mend; everything else stops the test.
if(QUARNEL_SANITIZE)
  set(suppressions ${PROJECT_SOURCE_DIR}/cmake/suppressions)
  set(sanitizer_environment
    "QT_XCB_GL_INTEGRATION=none" # libGL leaks, and is gone before its name can be looked up
    "ASAN_OPTIONS=detect_stack_use_after_return=1"
    "LSAN_OPTIONS=suppressions=${suppressions}/leaks.txt:print_suppressions=0"
    "UBSAN_OPTIONS=print_stacktrace=1:halt_on_error=1"
    "TSAN_OPTIONS=suppressions=${suppressions}/threads.txt:halt_on_error=1")
endif()
