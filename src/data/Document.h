#pragma once
#include <memory>
#include "data/Sheet.h"
#include "engine/core/Static.h"

// The sheets that come from one spreadsheet document. They are all built when one of them is first asked for, in order, so
// that rows can refer to rows of the sheets before theirs. A row's Init may already look at its own document.
class Document {
 public:
  struct Entry { std::string_view field; std::unique_ptr<SheetBase> (*make)(); };
  Document(std::string_view name, std::span<const Entry> entries) : name(name), entries(entries) {}

  SheetBase& operator[](int slot) { return *All()[slot]; }
  const std::vector<std::unique_ptr<SheetBase>>& All();
  SheetBase* Find(std::string_view field);             // none: nullptr

  const std::string_view name;                         // "Data_Cars"

 private:
  const std::span<const Entry> entries;
  engine::Static<std::vector<std::unique_ptr<SheetBase>>> sheets;      // none: not built yet
};
