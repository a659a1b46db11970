#pragma once
#include <memory>
#include <span>
#include <stdexcept>
#include <string_view>
#include "engine/core/Callback.h"
#include "engine/core/Random.h"
#include "game/data/DData.h"

class Cells;

// Rows of a sheet as rows of class R: a live view, in slot order.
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
  std::vector<Row<R>> List() const { return {begin(), end()}; }  // as it is now
 private:
  const std::vector<DData*>* slots;
};

// What a sheet does whatever its rows are. Its compiled rows come from a text inside the program.
class SheetBase {
 public:
  virtual ~SheetBase();
  SheetBase(const SheetBase&) = delete;
  SheetBase& operator=(const SheetBase&) = delete;

  int Length() const { return int(slots.size()); }
  bool ContainsKey(std::string_view id) const { return Find(id); }
  void Init();  // makes the compiled rows; on a sheet that has them, nothing
  // Writes the rows of a worksheet (see SheetText.h) over those here, slot by slot; references stay. Rows that it has more
  // are added, those that it has less are dropped. What can't be read is a std::invalid_argument, and changes nothing.
  void Reload(std::string_view sheetText, engine::Callback<> onCallLoaded = {});
  void Check(std::string_view sheetText) { ReadTexts(sheetText); }  // only throws what Reload would

  // Fetches its worksheet from the spreadsheet service first, while frames go on: for developers. A failure is told in the
  // log, and nobody is called. The stored settings say where everything is:
  //   "sheets"                  the service, "https://host"
  //   "sheets.Data_Cars"        the key of the document      "sheets.Data_Cars.wing"   the id of the worksheet
  void Reload(engine::Callback<> onCallLoaded = {});

  const std::string_view name;             // "Data_Cars.wing"
  static constexpr char cellEnd = '\x1f';  // stands behind each compiled cell

 protected:
  SheetBase(std::string_view name, std::span<const std::string_view> labels, std::string_view rows);
  DData* Find(std::string_view id) const;  // none: nullptr
  DData* Compiled(int slot) const;         // also one that a reload has dropped

  std::vector<DData*> slots;

 private:
  virtual DData* Make() const = 0;                  // a new row without columns; its caller owns it
  virtual void Read(DData& row, Cells& cells) = 0;  // every column, in the order of the labels
  void ReadRow(DData& row, Cells cells);            // says where it stands what can't be read
  std::vector<std::vector<std::string>> ReadTexts(std::string_view sheetText);
  void Add();  // a new row in a new slot

  const std::span<const std::string_view> labels;
  const std::string_view compiled;
  std::vector<std::unique_ptr<DData>> all;  // also those that a reload has dropped: others may hold them
};

// A sheet of rows of class R. Rows keep their address for the whole run; a reload writes into them. The sheets themselves
// add an accessor for each compiled row, named after its id: Data_Cars::Manufacturers().UNBRANDED(). It means the slot,
// whatever row a reload has put there.
template <class R> class Sheet : public SheetBase {
 public:
  Row<R> Item(int slot) const { return static_cast<R*>(slots.at(slot)); }
  Row<R> Item(std::string_view id) const { return static_cast<R*>(Find(id)); }  // the first one; none if none has it
  bool TryGet(std::string_view id, Row<R>& row) const { return row = Item(id); }
  Row<R> Random() const { return Length() ? Item(engine::Random::Range(0, Length())) : nullptr; }
  Rows<R> ToArray() const { return slots; }
  template <class Base> Rows<Base> As() const requires std::derived_from<R, Base> { return slots; }  // any part sheet as DPart
  typename Rows<R>::Iterator begin() const { return ToArray().begin(); }
  typename Rows<R>::Iterator end() const { return ToArray().end(); }

 protected:
  using SheetBase::SheetBase;
  Row<R> Compiled(int slot) const { return static_cast<R*>(SheetBase::Compiled(slot)); }

 private:
  DData* Make() const override { return new R; }
};
