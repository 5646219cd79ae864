# Makes the headers of all forms below the current folder. CMake's AUTOUIC makes them too late: what includes a changed
# one would be compiled only by the next build.
function(compile_forms target)
  set(folder ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/include)
  file(GLOB_RECURSE forms CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.ui)
  foreach(form IN LISTS forms)
    get_filename_component(name ${form} NAME_WE)
    set(header ${folder}/ui_${name}.h)
    add_custom_command(OUTPUT ${header} DEPENDS ${form} VERBATIM
      COMMAND ${CMAKE_COMMAND} -E make_directory ${folder}
      COMMAND Qt5::uic -o ${header} ${form})
    set_source_files_properties(${header} PROPERTIES SKIP_AUTOGEN ON)
    target_sources(${target} PRIVATE ${header})
  endforeach()
endfunction()
