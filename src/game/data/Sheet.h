#pragma once
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Random.h"
#include "game/data/DData.h"

class Cells;

// The current rows of a sheet, cast to R. Follows later changes of the sheet. A row's index in its sheet is its slot.
template <class R> class Rows {
 public:
  class Iterator {
   public:
    using value_type = Row<R>;
    using reference = Row<R>;
    using pointer = void;
    using difference_type = std::ptrdiff_t;
    using iterator_category = std::input_iterator_tag;
    Iterator(DData* const* slot) : slot(slot) {}
    Row<R> operator*() const { return static_cast<R*>(*slot); }
    Iterator& operator++() {
      ++slot;
      return *this;
    }
    Iterator operator++(int) { return slot++; }
    bool operator==(const Iterator&) const = default;

   private:
    DData* const* slot;
  };
  Rows(const std::vector<DData*>& slots) : slots(&slots) {}
  Iterator begin() const { return slots->data(); }
  Iterator end() const { return slots->data() + slots->size(); }
  int Length() const { return int(slots->size()); }
  Row<R> operator[](int slot) const { return static_cast<R*>(slots->at(slot)); }
  std::vector<Row<R>> List() const { return {begin(), end()}; }  // a copy of the current rows

 private:
  const std::vector<DData*>* slots;
};

// A table of definitions, such as the cars. Its rows come from a data sheet, which the build compiles into the program. Reload
// overwrites them with the rows of a worksheet: a table in an online spreadsheet, for changes without a new build. This base class
// doesn't depend on the class of the rows; see Sheet below.
class SheetBase {
 public:
  virtual ~SheetBase();
  SheetBase(const SheetBase&) = delete;
  SheetBase& operator=(const SheetBase&) = delete;

  int Length() const { return int(slots.size()); }
  bool ContainsKey(std::string_view id) const { return Find(id); }
  void Init();  // creates the compiled rows, unless they already exist
  // Overwrites the rows with those of a worksheet (see SheetText.h), slot by slot, so that references stay valid. Adds further
  // rows, or drops surplus ones. Then calls onCallLoaded. Throws std::invalid_argument without changing anything if the worksheet
  // can't be parsed.
  void Reload(std::string_view sheetText, engine::Callback<> onCallLoaded = {});
  void Check(std::string_view sheetText) const { ReadTexts(sheetText); }  // throws what Reload would, and changes nothing

  // For developers: first downloads the worksheet from the spreadsheet service, in the background. If that fails, the error is
  // logged, and onCallLoaded isn't called. The stored settings contain the addresses:
  //   "sheets"                  the service, "https://host"
  //   "sheets.Data_Cars"        the key of the document
  //   "sheets.Data_Cars.wing"   the id of the worksheet
  void Reload(engine::Callback<> onCallLoaded = {});

  const std::string_view name;  // "Data_Cars.wing"

 protected:
  SheetBase(std::string_view name, std::span<const std::string_view> labels, std::string_view rows);
  DData* Find(std::string_view id) const;  // null if there is none
  DData* Compiled(int slot) const;         // the row in that slot, even if a reload has dropped it

  std::vector<DData*> slots;  // the current rows

 private:
  virtual DData* Make() const = 0;                        // creates a row with default values; the caller owns it
  virtual void Read(DData& row, Cells& cells) const = 0;  // reads every column, in the order of the labels
  void ReadRow(DData& row, Cells cells) const;            // adds the cell's position to error messages
  void TakeCompiledRow(std::string_view& rest);           // adds the next row of the compiled text, and removes it from `rest`
  std::vector<std::vector<std::string>> ReadTexts(std::string_view sheetText) const;
  void Add();  // adds a slot: reuses the row that a reload has dropped from it, or creates a new row

  const std::span<const std::string_view> labels;
  const std::string_view compiledRows;
  // The current rows, followed by those that a reload has dropped: other objects may still refer to them.
  std::vector<std::unique_ptr<DData>> allRows;
};

// A sheet of rows of class R. Rows keep their address until the game restarts; a reload overwrites them. The generated sheets add
// an accessor for each compiled row, named after its id: Data_Cars::Manufacturers().UNBRANDED(). It always returns the row in the
// same slot, even if a reload has given that row another id.
template <class R> class Sheet : public SheetBase {
 public:
  Row<R> Item(int slot) const { return static_cast<R*>(slots.at(slot)); }
  Row<R> Item(std::string_view id) const { return static_cast<R*>(Find(id)); }  // the first row with that id; null if there is none
  Row<R> Random() const { return Length() ? Item(engine::Random::Range(0, Length())) : nullptr; }
  Rows<R> ToArray() const { return slots; }  // despite its name, this is a live view, not a copy
  // Casts to a base class of the rows, e.g. any sheet of parts to DPart.
  template <class Base> Rows<Base> As() const requires std::derived_from<R, Base> { return slots; }
  typename Rows<R>::Iterator begin() const { return ToArray().begin(); }
  typename Rows<R>::Iterator end() const { return ToArray().end(); }

  // ---- not called by the game yet
  bool TryGet(std::string_view id, Row<R>& row) const {
    row = Item(id);
    return row;
  }

 protected:
  using SheetBase::SheetBase;
  Row<R> Compiled(int slot) const { return static_cast<R*>(SheetBase::Compiled(slot)); }

 private:
  DData* Make() const override { return new R; }
};
