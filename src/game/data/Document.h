#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Static.h"
#include "game/data/Sheet.h"

// The sheets of one spreadsheet document, which has at least one. The first access to any of them creates them all, in order, so
// that rows can refer to rows of preceding sheets. A row's Init can already access its own document.
class Document {
 public:
  struct Entry {
    std::string_view field;
    std::unique_ptr<SheetBase> (*make)();
  };
  Document(std::string_view name, std::string_view title, std::string_view time, std::span<const Entry> entries)
      : name(name), documentName(title), timeStamp(time), entries(entries), next(first) {
    first = this;
  }
  static Document& Find(std::string_view name);
  static std::vector<std::string> Names();

  const std::vector<std::unique_ptr<SheetBase>>& AllSheets();
  SheetBase& operator[](int slot) { return *AllSheets()[slot]; }
  SheetBase& operator[](std::string_view field);
  void Reload(engine::Callback<> onCallLoaded = {});  // reloads all sheets, see SheetBase; calls back once

  const std::string_view name;  // "Data_Cars"
  // The document's title, and the time at which its data was imported: "30/08/2019 12:56:12 AM".
  const std::string_view documentName;
  const std::string_view documentBranch = "live";
  const std::string_view timeStamp;

 private:
  const std::span<const Entry> entries;
  Document* const next;
  static inline Document* first = nullptr;
  engine::Static<std::vector<std::unique_ptr<SheetBase>>> sheets;  // empty: not created yet
};
