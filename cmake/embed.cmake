# Writes text files into a C++ source file: cmake "-Dnames=a;b" -Dfolder=… -Dto=… -P embed.cmake
set(source "#include \"server/Tables.h\"\n\nnamespace server {\nconst std::map<std::string, std::string, std::less<>> sheetTexts = {\n")
foreach(name ${names})
  file(READ ${folder}/${name}.tsv text)
  string(APPEND source "{\"${name}\", R\"~~~(${text})~~~\"},\n")
endforeach()
file(WRITE ${to} "${source}};\n}  // namespace server\n")
