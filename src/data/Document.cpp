#include "data/Document.h"

const std::vector<std::unique_ptr<SheetBase>>& Document::All() {
  if (!sheets.empty()) return sheets;
  for (auto& entry : entries) sheets.push_back(entry.make());
  try {
    for (auto& sheet : sheets) sheet->Init();
  } catch (...) {
    sheets.clear();                                    // a fault in the program's own data: the next touch says so again
    throw;
  }
  return sheets;
}

SheetBase* Document::Find(std::string_view field) {
  for (size_t i = 0; i < entries.size(); ++i) if (entries[i].field == field) return All()[i].get();
  return nullptr;
}
