# ctest reads this beside the built programs: each suite of theirs is one test, and one process.
file(GLOB programs ${CMAKE_CURRENT_LIST_DIR}/test_*)
list(FILTER programs INCLUDE REGEX "/test_[a-z]+$")
foreach(program IN LISTS programs)
  execute_process(COMMAND ${program} --gtest_list_tests OUTPUT_VARIABLE listed COMMAND_ERROR_IS_FATAL ANY)
  string(REGEX MATCHALL "\n[^ \n]+\\." suites "\n${listed}")
  foreach(suite IN LISTS suites)
    string(STRIP ${suite} suite)
    string(REGEX REPLACE "\\.$" "" name ${suite})
    add_test(${name} ${program} --gtest_brief=1 --gtest_filter=${suite}*)
    # Most of what the address sanitizer costs is noting who asked for each block: ten calls will do.
    set_tests_properties(${name} PROPERTIES ENVIRONMENT ASAN_OPTIONS=malloc_context_size=10)
    if(program MATCHES "/test_sim$")  # the longest begin first
      set_tests_properties(${name} PROPERTIES COST 1)
    endif()
  endforeach()
endforeach()
