#pragma once
#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace server {

// A data sheet as plain text: Table::Of("common/SlotCases").Find("Rare")["timeToOpen"]
class Table {
 public:
  // A row, or "no such row", which is false and has only empty cells. (The game has its own Row<T>.)
  class Row {
   public:
    explicit operator bool() const { return cells; }
    // Throws std::logic_error if the sheet has no such column, even if there is no such row.
    const std::string& operator[](std::string_view member) const;
    double Number(std::string_view member) const;                  // 0 if the cell isn't a number
    std::vector<std::string> List(std::string_view member) const;  // the cell, split at ","

   private:
    friend class Table;
    Row(const Table* table, const std::vector<std::string>* cells) : table(table), cells(cells) {}
    const Table* table;
    const std::vector<std::string>* cells;  // null: no such row
  };

  static const Table& Of(std::string_view sheet);  // read at the first use
  // Replaces the built-in values by those of an economy text, with which a server's operator changes prices and rewards
  // (game/data/EconomyText.h). Rows are matched by their position; cells that name rows of other sheets keep their built-in values.
  // "" restores all built-in values. Throws std::invalid_argument if the text can't be read, and then changes nothing.
  static void ApplyEconomy(std::string_view text);
  Row Find(std::string_view id) const;
  Row First() const { return {this, rows.empty() ? nullptr : &rows.front()}; }  // the only row of sheets with a single row
  std::vector<Row> Rows() const;
  double Highest(std::string_view member) const;  // highest number in this column; 0 if all are below

 private:
  struct Label {  // heading of a column, for instance "int timeToOpen"
    std::string type;
    std::string member;
  };
  using Tables = std::map<std::string, Table, std::less<>>;  // tables by the name of their sheet

  Table(std::string_view sheet, std::string_view text);
  static Label ReadLabel(std::string text);
  // Replaces all rows by those of a worksheet in the economy text.
  void ReplaceRows(std::string_view worksheet);

  static std::deque<Tables>& AllVersions();  // the tables for each economy text so far; the latest tables apply

  std::string sheet;                                          // "common/SlotCases"
  std::vector<Label> labels;                                  // headings of all columns of the sheet
  std::map<std::string, std::string, std::less<>> constants;  // cells of columns that are the same in every row, by member
  std::vector<std::string> members;                           // names of the columns whose cells differ between rows
  std::vector<std::vector<std::string>> rows;                 // cells of these columns
};

// The sheets' files, which the build embeds. Only for Tables.cpp: "common/SlotCases" → text of the file
extern const std::map<std::string, std::string, std::less<>> sheetTexts;

}  // namespace server
