#pragma once
#include <any>
#include <utility>
#include "engine/core/Pointers.h"
#include "engine/interface/Button.h"

class BaseScroller;

// One entry of a list, of any comparable type: a Row, a Shared, a Ref, a number, a text. A null reference counts as no entry.
class ScrollerData {
 public:
  ScrollerData(std::nullptr_t = nullptr) {}
  template <class T>
  requires(!std::same_as<T, ScrollerData> && !std::same_as<T, std::nullptr_t>) ScrollerData(T entry) {
    if constexpr (std::is_class_v<T> && std::is_constructible_v<bool, T>)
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

// A view in a list. It shows the entry assigned to it, and is inactive without one. Its button selects the entry.
class BaseScrollerItem : public engine::RectPart {
 public:
  void SetData(const ScrollerData& data);
  void ForceRefreshData() {
    if (Data()) InitData();
    else UnloadData();
  }
  const ScrollerData& Data() const { return data; }
  template <class T> T Data() const { return data.As<T>(); }
  engine::Ref<engine::Button> Button() const { return button; }  // null if it can't be pressed
  engine::Ref<engine::RectTransform> RectTransform() const { return &rect; }

  virtual void OnFocused() { isFocused = true; }
  virtual void OnFocusLost() { isFocused = false; }
  virtual bool OnSelected(bool) { return true; }  // shows the new state; false refuses to be selected

  void AtDestruction() override { UnloadData(); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool IsFocused() const { return isFocused; }  // true for the item in the middle

 protected:
  virtual void InitData() = 0;    // fills the view
  virtual void UnloadData() = 0;  // releases what InitData has loaded

 private:
  friend class BaseScroller;
  void AtClick();
  engine::Ref<engine::Button> button;
  engine::Ref<BaseScroller> scroller;
  ScrollerData data;
  bool isFocused = false;
};
