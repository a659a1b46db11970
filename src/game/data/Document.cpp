/*
 * Finds documents by name in their linked list, and creates a document's sheets when they are
 * first needed. Access by index or name and Reload go through AllSheets, which makes the sheets
 * before it initialises them.
 */
#include "game/data/Document.h"

std::vector<std::string> Document::Names() {
  std::vector<std::string> names;
  for (Document* document = first; document; document = document->next) names.emplace_back(document->name);
  std::ranges::sort(names);
  return names;
}
Document& Document::Find(std::string_view name) {
  for (Document* document = first; document; document = document->next)
    if (document->name == name) return *document;
  throw std::out_of_range("No document " + std::string(name));
}

const std::vector<std::unique_ptr<SheetBase>>& Document::AllSheets() {
  if (!sheets.empty()) return sheets;
  // The list is complete before the first Init, so an Init that accesses its own document gets
  // this list instead of starting the creation again.
  for (auto& entry : entries) sheets.push_back(entry.make());
  try {
    for (auto& sheet : sheets) sheet->Init();
  } catch (...) {
    sheets.clear();  // so that the next access reports the error in the compiled data again
    throw;
  }
  return sheets;
}

void Document::Reload(engine::Callback<> onCallLoaded) {
  // Shared by the callbacks of all sheets, since they can outlive this call.
  const auto remaining = std::make_shared<size_t>(AllSheets().size());
  for (auto& sheet : AllSheets())
    sheet->Reload(engine::Callback<>(this, [remaining, onCallLoaded] {
      --*remaining;
      if (*remaining == 0) onCallLoaded();
    }));
}

SheetBase& Document::operator[](std::string_view field) {
  for (size_t index = 0; index < entries.size(); ++index)
    if (entries[index].field == field) return (*this)[int(index)];
  throw std::out_of_range("No sheet " + std::string(field) + " in " + std::string(name));
}
