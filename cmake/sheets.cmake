# Generates C++ from the data sheets, src/game/data/sheets/<document>/<sheet>.tsv. Sets sheet_sources.
set(sheets ${CMAKE_SOURCE_DIR}/src/game/data/sheets)
set(generated ${CMAKE_BINARY_DIR}/generated)
file(MAKE_DIRECTORY ${generated})                       # ccache identifies missing folders differently
include_directories(${generated})
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${sheets}/documents.txt)

file(GLOB generator_sources CONFIGURE_DEPENDS src/game/data/generator/*.cpp)
add_executable(sheets ${generator_sources})

file(STRINGS ${sheets}/documents.txt lines REGEX "^ *[A-Za-z]")
foreach(line ${lines})
  string(REGEX MATCH "[A-Za-z_]+" name ${line})
  if(name MATCHES "^Data_")
    string(SUBSTRING ${name} 5 -1 folder)
    string(TOLOWER ${folder} folder)
    set(file game/data/${name})
  else()
    set(file game/data/sheets/${folder}/${name})
  endif()
  list(APPEND sheet_sources ${generated}/${file}.cpp)
  list(APPEND sheet_headers ${generated}/${file}.h)
  if(line MATCHES "^ +[^ ]+ +[^ ]+ +[^ ]")             # rows with a header for each first word of their ids
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${sheets}/${folder}/${name}.tsv)
    file(STRINGS ${sheets}/${folder}/${name}.tsv rows REGEX "^[A-Za-z0-9_]+\t")
    list(TRANSFORM rows REPLACE "[_\t].*" "")
    list(REMOVE_DUPLICATES rows)
    list(TRANSFORM rows REPLACE "(.+)" "${generated}/${file}/\\1.h")
    list(APPEND sheet_headers ${rows})
  endif()
endforeach()

# Checks the sheets in a step of its own, so that an error takes only a few lines.
file(GLOB_RECURSE sheet_files CONFIGURE_DEPENDS ${sheets}/*.tsv ${sheets}/*.txt)
add_custom_command(OUTPUT sheets-checked DEPENDS sheets ${sheet_files} COMMENT "Checking the data sheets"
  COMMAND sheets ${sheets} COMMAND ${CMAKE_COMMAND} -E touch sheets-checked VERBATIM)
# Unchanged files aren't written, and a header that only gains rows keeps its time. So a new or changed row compiles only its
# sheet.
add_custom_command(OUTPUT ${sheet_sources} ${sheet_headers} DEPENDS sheets-checked COMMENT "Generating code from the data sheets"
  COMMAND sheets ${sheets} ${generated} VERBATIM)

# Compiles twelve sheets as one file, which takes a third of the time, since most of it is spent on headers that all sheets
# include.
set(combined)
list(LENGTH sheet_sources count)
math(EXPR last "${count} - 1")
foreach(first RANGE 0 ${last} 12)
  list(SUBLIST sheet_sources ${first} 12 some)
  string(REPLACE "${generated}/" "" some "${some}")
  list(TRANSFORM some REPLACE "(.+)" "#include \"\\1\"\n")
  list(JOIN some "" text)
  file(CONFIGURE OUTPUT ${generated}/game/data/sheets-${first}.cpp CONTENT "${text}" @ONLY)
  list(APPEND combined ${generated}/game/data/sheets-${first}.cpp)
endforeach()
set_source_files_properties(${sheet_sources} PROPERTIES HEADER_FILE_ONLY ON)
list(APPEND sheet_sources ${combined})
