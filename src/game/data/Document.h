#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Static.h"
#include "game/data/Sheet.h"

// A group of data sheets, such as Data_Cars: a folder in src/game/data/sheets. The first access to any of them creates them all, in
// order, so that rows can refer to rows of preceding sheets. A row's Init can use all sheets of its document.
class Document {
 public:
  struct Entry {
    std::string_view field;                // name of the sheet and of its accessor, such as "wing"
    std::unique_ptr<SheetBase> (*make)();  // creates the sheet
  };
  Document(std::string_view name, std::string_view title, std::string_view timeStamp, std::span<const Entry> entries)
      : name(name), documentName(title), timeStamp(timeStamp), entries(entries), next(first) {
    first = this;
  }
  static Document& Find(std::string_view name);  // throws std::out_of_range if there is none
  static std::vector<std::string> Names();

  const std::vector<std::unique_ptr<SheetBase>>& AllSheets();
  SheetBase& operator[](int index) { return *AllSheets().at(index); }  // index: position of the sheet in the document
  SheetBase& operator[](std::string_view field);
  // Downloads all sheets again, see SheetBase. Calls back once all sheets are loaded; if one fails, there is no callback.
  void Reload(engine::Callback<> onCallLoaded = {});

  const std::string_view name;  // "Data_Cars"

  // ---- not read by the game yet
  const std::string_view documentName;             // title of the online spreadsheet
  const std::string_view documentBranch = "live";  // its version
  const std::string_view timeStamp;                // when its data was imported: "30/08/2019 12:56:12 AM"

 private:
  const std::span<const Entry> entries;
  // Documents are static objects, which add themselves to this list when the program starts.
  Document* const next;
  static inline Document* first = nullptr;
  engine::Static<std::vector<std::unique_ptr<SheetBase>>> sheets;  // empty: not created yet
};
