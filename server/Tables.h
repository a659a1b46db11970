#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace server {

extern const std::map<std::string, std::string, std::less<>> sheetTexts;  // written by the build: "common/SlotCases" → its file

// A data sheet as plain text: Table::Of("common/SlotCases").Find("Rare")["timeToOpen"]
class Table {
 public:
  class Row {
   public:
    explicit operator bool() const { return cells; }
    const std::string& operator[](std::string_view member) const;  // "" for what isn't there
    double Number(std::string_view member) const;                  // 0 for what is none
    std::vector<std::string> List(std::string_view member) const;  // joined by ","
   private:
    friend class Table;
    Row(const Table* table, const std::vector<std::string>* cells) : table(table), cells(cells) {}
    const Table* table;
    const std::vector<std::string>* cells;  // none: no such row
  };

  static const Table& Of(std::string_view sheet);  // read once
  // Takes the economy text over what was built in, as the game does: rows by their place, and no references. "": none. What can't
  // be read is a std::invalid_argument, and changes nothing.
  static void TakeEconomy(std::string_view text);
  Row Find(std::string_view id) const;
  Row First() const { return {this, rows.empty() ? nullptr : &rows.front()}; }  // of sheets with a single row
  std::vector<Row> Rows() const;

 private:
  explicit Table(std::string_view text);
  void Take(std::string_view worksheet);
  static std::map<std::string, Table, std::less<>> tables;
  struct Label {
    std::string type, member;
  };
  std::vector<Label> labels;                                  // of all columns
  std::vector<std::string> members;                           // of the cells in each row
  std::map<std::string, std::string, std::less<>> constants;  // members that are the same in every row
  std::vector<std::vector<std::string>> rows;
};

}  // namespace server
