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

// Reads the cells of one row, one after the other, into the fields of a definition, according to the fields' types. Cells compiled
// into the program must be well-formed. In a spreadsheet's text, a bad number reads as 0, and texts contain escape sequences.
class Cells {
 public:
  enum class Source { Program, Spreadsheet };
  Cells(Source source, std::span<const std::string_view> cells) : source(source), cells(cells) {}

  template <class T> void operator()(T& field) {
    if (!Read(Next(), field)) throw std::invalid_argument("\"" + std::string(cells[column - 1]) + "\" can't be read");
  }
  // Reads a reference to a row of another sheet, or a list of them, by the row's slot: its index in that sheet. Only compiled cells
  // contain references; a spreadsheet doesn't change them.
  template <class T, class R> void Reference(engine::Row<T>& field, const Sheet<R>& to) {
    std::string_view cell = Next();
    if (source == Source::Program) field = cell.empty() ? nullptr : to.Item(Number(cell)).Get();
  }
  template <class T, class R> void Reference(std::vector<engine::Row<T>>& field, const Sheet<R>& to) {
    std::string_view cell = Next();
    if (source == Source::Program) {
      field.clear();
      for (std::string_view slot : Items(cell)) field.push_back(to.Item(Number(slot)).Get());
    }
  }
  std::string_view First() const { return cells[0]; }
  size_t Column() const { return column - 1; }  // index of the column that was read last

 private:
  std::string_view Next() { return cells[column++]; }  // each row has a cell for every column, if need be an empty one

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
    const auto found = engine::EnumNames<E>::Find(name);
    value = found ? *found : E(Number(name));  // a cell can also have the enumerator's number
    return found || IsNumber(name);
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
