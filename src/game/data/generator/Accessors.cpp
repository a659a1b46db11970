// Names of accessors: the functions that return the rows of a sheet, such as Data_Cars::wing().none().
#include <algorithm>
#include "game/data/generator/Sheets.h"

// The generated class of a sheet inherits these names, so no accessor can have them.
static constexpr std::string_view sheetMembers[] = {"As", "Check", "Compiled", "ContainsKey", "Init", "Item", "Length", "Random",
    "Reload", "Row", "ToArray", "TryGet", "begin", "end", "name"};

static constexpr std::string_view keywords[] = {"alignas", "alignof", "and", "asm", "auto", "bool", "break", "case", "catch",
    "char", "class", "co_await", "co_return", "co_yield", "concept", "const", "consteval", "constexpr", "constinit", "continue",
    "decltype", "default", "delete", "do", "double", "else", "enum", "explicit", "export", "extern", "false", "float", "for",
    "friend", "goto", "if", "inline", "int", "long", "mutable", "namespace", "new", "noexcept", "not", "nullptr", "operator", "or",
    "private", "protected", "public", "register", "requires", "return", "short", "signed", "sizeof", "static", "struct", "switch",
    "template", "this", "throw", "true", "try", "typedef", "typename", "union", "unsigned", "using", "virtual", "void", "volatile",
    "while", "xor"};

static bool IsValidName(const std::string& name) {
  const bool isReserved = std::ranges::count(sheetMembers, name) || std::ranges::count(keywords, name);
  return !name.empty() && !isdigit(name[0]) && !isReserved;
}

// Returns the id without characters that aren't allowed in names. The second row with the same name gets the suffix "01"; a third
// one is an error.
std::string UniqueAccessor(const Sheet& sheet, int line, const std::string& id) {
  std::string accessor;
  for (char c : id)
    if (isascii(c) && (isalnum(c) || c == '_')) accessor += c;
  if (sheet.SlotOf(accessor) >= 0) accessor += "01";

  if (!IsValidName(accessor) || sheet.SlotOf(accessor) >= 0)
    ReportError(sheet.file, line, "the id \"" + id + "\" doesn't result in a valid and unique accessor");
  return accessor;
}
