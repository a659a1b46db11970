#pragma once
#include <any>
#include <concepts>
#include <utility>
#include "engine/core/Pointers.h"
#include "engine/interface/Button.h"

class BaseScroller;
class ScrollerData;

// Types that ScrollerData can hold: all but ScrollerData itself and nullptr.
template <class T>
concept ListEntry = !std::same_as<T, ScrollerData> && !std::same_as<T, std::nullptr_t>;

// One entry of a list, of any comparable type: a Row, a Shared, a Ref, a number, a text. A null reference counts as no entry.
class ScrollerData {
 public:
  ScrollerData(std::nullptr_t = nullptr) {}
  template <ListEntry T> ScrollerData(T entry) {
    // A null reference counts as empty, but the number 0 counts as an entry.
    constexpr bool canBeNull = std::is_class_v<T> && std::is_constructible_v<bool, T>;
    if constexpr (canBeNull)
      if (!entry) return;
    value = std::move(entry);
    isSame = [](const std::any& a, const std::any& b) { return *std::any_cast<T>(&a) == *std::any_cast<T>(&b); };
  }
  template <class T> T As() const {  // null or 0 if the entry is of any other type
    const T* entry = std::any_cast<T>(&value);
    return entry ? *entry : T();
  }
  explicit operator bool() const { return value.has_value(); }
  friend bool operator==(const ScrollerData& a, const ScrollerData& b) {
    return a.value.type() == b.value.type() && (!a || a.isSame(a.value, b.value));
  }

 private:
  std::any value;
  bool (*isSame)(const std::any&, const std::any&) = nullptr;
};

// An item of a list: an object that shows the entry assigned to it, and is inactive without one. Its button selects the entry.
class BaseScrollerItem : public engine::RectPart {
 public:
  void SetData(const ScrollerData& data);
  void ForceRefreshData();  // shows the same entry again, for example after a change of language
  const ScrollerData& Data() const { return data; }
  template <class T> T Data() const { return data.As<T>(); }
  engine::Ref<engine::Button> Button() const { return button; }  // null if the item can't be pressed
  engine::Ref<engine::RectTransform> RectTransform() const { return &rect; }

  // Called in lists that turn page by page: when this item comes to the middle, and when it leaves it.
  virtual void OnFocused() { isFocused = true; }
  virtual void OnFocusLost() { isFocused = false; }
  // Called when the item is selected (true) or deselected (false), to change its look. An item can refuse to be selected by
  // returning false.
  virtual bool OnSelected(bool) { return true; }

  void AtDestruction() override { UnloadData(); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool IsFocused() const { return isFocused; }  // true for the item in the middle

 protected:
  virtual void InitData() = 0;    // shows the entry; can be called again for the same one
  virtual void UnloadData() = 0;  // releases what InitData has loaded; can be called for an empty item

 private:
  friend class BaseScroller;
  void AtClick();
  engine::Ref<engine::Button> button;
  engine::Ref<BaseScroller> scroller;
  ScrollerData data;
  bool isFocused = false;
};
