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
  enum class Source { Program, Spreadsheet };
  Cells(Source source, std::span<const std::string_view> cells) : source(source), cells(cells) {}

  template <class T> void operator()(T& field) {
    if (!Read(Next(), field)) throw std::invalid_argument("\"" + std::string(cells[column - 1]) + "\" can't be read");
  }
  // Reads a reference to a row of another sheet, or a list of them, by the row's index in that sheet. Only cells of the program
  // contain references; a spreadsheet doesn't change them.
  template <class T, class R> void Reference(engine::Row<T>& field, const Sheet<R>& to) {
    std::string_view cell = Next();
    if (source == Source::Program) field = cell.empty() ? nullptr : to.Item(Number(cell)).Get();
  }
  template <class T, class R> void Reference(std::vector<engine::Row<T>>& field, const Sheet<R>& to) {
    std::string_view cell = Next();
    if (source == Source::Program) {
      field.clear();
      for (std::string_view index : Items(cell)) field.push_back(to.Item(Number(index)).Get());
    }
  }
  std::string_view First() const { return cells[0]; }  // the row's id
  size_t Column() const { return column - 1; }         // index of the column that was read last

 private:
  std::string_view Next() { return cells[column++]; }  // each row has a cell for every column, if need be an empty one

  // Return false if the cell is invalid.
  //   Cells of the program: anything that isn't a value of the field's type; but an empty cell is 0, false or an empty list.
  //   Cells of a spreadsheet: only unknown names of enumerators, and components of vectors that aren't numbers. Other invalid cells
  //   are read as 0 or false. Texts contain escape sequences.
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
    if (!IsNumber(name)) return false;
    value = E(Number(name));  // a cell can also have the enumerator's number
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
  bool ReadComponents(std::string_view cell, std::span<float> components) const;

  std::string ListText(std::string_view cell) const;
  static std::vector<std::string_view> Items(std::string_view list);
  static bool IsNumber(std::string_view text);
  static int Number(std::string_view text);  // 0 if it isn't a number

  const Source source;
  const std::span<const std::string_view> cells;
  size_t column = 0;
};
