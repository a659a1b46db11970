#pragma once
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"
#include "engine/core/Pointers.h"
#include "game/data/EnumeratorName.h"

template <class R> class Sheet;

// Reads the cells of one row, one after the other, into the fields of a definition, according to the fields' types:
//   cells(row.id);
//   cells(row.price);
//   cells.Reference(row.tyre, Data_Cars::tyre());
class Cells {
 public:
  // Program: cells that the build has checked and compiled into the game. Spreadsheet: cells of a text that replaces them while the
  // game runs, as people have written them.
  enum class Source { Program, Spreadsheet };
  Cells(Source source, std::span<const std::string_view> cells) : source(source), cells(cells) {}

  template <class T> void operator()(T& field) {
    if (!Read(Next(), field)) throw std::invalid_argument("\"" + std::string(cells[column - 1]) + "\" can't be read");
  }
  // Reads a reference to a row of another sheet, or a list of them. In the program, the cell contains the row's index in that
  // sheet. In a spreadsheet, such a cell is skipped: the field keeps its value.
  template <class T, class R> void Reference(engine::Row<T>& field, const Sheet<R>& to) {
    std::string_view cell = Next();
    if (source == Source::Program) field = cell.empty() ? nullptr : to.Item(ToInt(cell)).Get();
  }
  template <class T, class R> void Reference(std::vector<engine::Row<T>>& field, const Sheet<R>& to) {
    std::string_view cell = Next();
    if (source == Source::Program) {
      field.clear();
      for (std::string_view index : Items(cell)) field.push_back(to.Item(ToInt(index)).Get());
    }
  }
  std::string_view First() const { return cells[0]; }  // the row's id
  size_t Column() const { return column - 1; }         // index of the column that was read last

 private:
  std::string_view Next() { return cells[column++]; }  // each row has a cell for every column, if need be an empty one

  // These functions return false if the cell is invalid.
  //   In the program, every cell that doesn't fit the field's type is invalid. An empty one counts as 0, false or an empty list.
  //   In a spreadsheet, only unknown enumerators, and vectors with a component that isn't a number, are invalid. Any other cell that
  //   can't be read counts as 0 or false.
  bool Read(std::string_view cell, std::string& text) const;
  bool Read(std::string_view cell, bool& value) const;
  bool Read(std::string_view cell, int& value) const;
  bool Read(std::string_view cell, float& value) const;
  bool Read(std::string_view cell, engine::Vector3& value) const { return ReadComponents(cell, {&value.x, 3}); }
  bool Read(std::string_view cell, engine::Vector4& value) const { return ReadComponents(cell, {&value.x, 4}); }
  bool Read(std::string_view cell, engine::Color& value) const;
  template <class E>
  requires std::is_enum_v<E>
  bool Read(std::string_view cell, E& value) const {
    const std::string name = EnumeratorName(cell);
    if (const auto found = engine::EnumNames<E>::Find(name)) {
      value = *found;
      return true;
    }
    if (!IsInt(name)) return false;
    value = E(ToInt(name));  // a cell can also have the enumerator's number
    return true;
  }
  template <class T> bool Read(std::string_view cell, std::vector<T>& list) const {
    std::string text = ListText(cell);
    list.clear();
    for (std::string_view item : Items(text)) {
      T value{};
      if constexpr (std::is_same_v<T, std::string>) value = item;
      else if (!Read(item, value)) return false;
      list.push_back(std::move(value));
    }
    return true;
  }
  template <class T> bool ReadNumber(std::string_view cell, T& value) const;
  bool ReadComponents(std::string_view cell, std::span<float> components) const;

  std::string ListText(std::string_view cell) const;                  // the list without the blanks that people write after commas
  static std::vector<std::string_view> Items(std::string_view list);  // splits it at the commas
  static bool IsInt(std::string_view text);
  static int ToInt(std::string_view text);  // 0 if it isn't one

  const Source source;
  const std::span<const std::string_view> cells;
  size_t column = 0;
};
