#pragma once
#include <string>
#include <vector>
#include "core/WrapIndex.h"
#include "engine/core/Callback.h"
#include "engine/core/Pointers.h"
#include "engine/interface/Button.h"

class DCopy;

// Steps through a short list of texts with two arrows, and wraps around at its ends.
class ListSelector : public engine::Component {
 public:
  // Also calls itemChanged for the initial item.
  void SetItems(std::vector<engine::Row<DCopy>> items, engine::Callback<int> itemChanged, int initialIndex);
  void SetIndex(int index);
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  int GetCurrentIndex() const { return currentIndex; }
  int ItemCount() const { return int(copies.size()); }
  std::string GetString(int i) const;  // i: offset from the current item; "" without items

 private:
  void Back() { SetIndex(currentIndex - 1); }
  void Next() { SetIndex(currentIndex + 1); }
  int Wrapped(int index) const { return WrapIndex(index, ItemCount()); }  // the item after the last one is the first
  engine::Ref<engine::Button> leftButton;
  engine::Ref<engine::Button> rightButton;
  engine::Ref<engine::TextLabel> text;
  engine::Callback<int> onItemSelected;
  std::vector<engine::Row<DCopy>> copies;  // the translated texts
  int currentIndex = 0;
};
