#pragma once
#include <string_view>

// Templates of the generated C++ files. In Code.cpp, FillTemplate replaces each $name by its value, which ValuesOf computes.

// A document declares a function for each of its sheets.
inline constexpr std::string_view documentHeader = R"(#pragma once

class Document;
namespace $Types {
$classes}

// Include game/data/sheets/$folder/<sheet>.h for the sheets that you use.
class $Document {
 public:
$functions  static Document document;
};
)";

inline constexpr std::string_view documentSource = R"(#include "game/data/$Document.h"
#include "game/data/Document.h"

namespace $Types {
$makers
static constexpr Document::Entry entries[] = {
$entries};

}  // namespace $Types

Document $Document::document("$Document", "$title", "$time", $Types::entries);
)";

// A sheet declares the class of its rows, and an accessor for each row.
inline constexpr std::string_view sheetHeader = R"(#pragma once
#include "game/data/$Document.h"
#include "game/data/Enums.h"
#include "game/data/Sheet.h"
#include "$baseHeader.h"

namespace $Types {

class $Row : public $Base {
 public:
$members};

class Sheet$Row final : public Sheet<$Row> {
 public:
  Sheet$Row();
$accessors
 private:
  void Read(DData& row, Cells& cells) const override;
};

}  // namespace $Types
)";

// For sheets with too many accessors for one header. Each of these headers declares the accessors that begin with the same word,
// such as ui/Copy/Garage.h.
inline constexpr std::string_view textHeader = R"(#pragma once
#include "$baseHeader.h"

namespace $accessorNamespace {

$accessors
}  // namespace $accessorNamespace
)";

inline constexpr std::string_view sheetSource = R"(#include "$header"
#include "game/data/Cells.h"
#include "game/data/Document.h"
$includes
namespace $Types {

// These names contain that of the sheet, since several sheets are compiled as one file.
static constexpr std::string_view labelsOf$Row[] = {$labels};
static constexpr char rowsOf$Row[] =
$rows"";

Sheet$Row::Sheet$Row() : Sheet("$Document.$field", labelsOf$Row, {rowsOf$Row, sizeof rowsOf$Row - 1}) {}

void Sheet$Row::Read(DData& data, Cells& cells) const {
  [[maybe_unused]] auto& row = static_cast<$Row&>(data);
$reads}

std::unique_ptr<SheetBase> Make$Row() { return std::make_unique<Sheet$Row>(); }

}  // namespace $Types

$Types::Sheet$Row& $Document::$field() { return static_cast<$Types::Sheet$Row&>(document[$sheetIndex]); }
$definitions)";

// An accessor is a member of the sheet, or a function in a namespace for texts. $slot is the row's index in the sheet.
inline constexpr std::string_view memberAccessor = R"($rowType $Types::Sheet$Row::$accessor() { return Compiled($slot); }
)";
inline constexpr std::string_view textAccessor = R"(Row<$Base> $accessor() { return $Document::$field().Compiled($slot); }
)";
