#pragma once
#include <any>
#include "engine/core/Pointers.h"
#include "engine/interface/Button.h"

class BaseScroller;

// One entry of a list, whatever it is: a Row, a Shared, a Ref, a number, a text. Entries can be compared; a reference to none
// is no entry.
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
  template <class T> T As() const {  // as exactly that type; none, or 0, when it is of another
    const T* own = std::any_cast<T>(&value);
    return own ? *own : T();
  }
  explicit operator bool() const { return value.has_value(); }
  friend bool operator==(const ScrollerData& a, const ScrollerData& b) {
    return a.value.type() == b.value.type() && (!a || a.isSame(a.value, b.value));
  }

 private:
  std::any value;
  bool (*isSame)(const std::any&, const std::any&) = nullptr;
};

// One view of a list: shows the entry that it is given, and is inactive without one. A button on it selects it.
class BaseScrollerItem : public engine::RectPart {
 public:
  void SetData(const ScrollerData& data);
  void ForceRefreshData() {
    if (Data()) InitData();
    else UnloadData();
  }
  const ScrollerData& Data() const { return data; }
  template <class T> T Data() const { return data.As<T>(); }
  engine::Ref<engine::Button> Button() const { return button; }  // none: it can't be pressed
  bool IsFocused() const { return isFocused; }                   // it is the one in the middle
  engine::Ref<engine::RectTransform> RectTransform() const { return &rect; }

  virtual void OnFocused() { isFocused = true; }
  virtual void OnFocusLost() { isFocused = false; }
  virtual bool OnSelected(bool) { return true; }  // shows it; false refuses to be selected

  void AtDestruction() override { UnloadData(); }
  void Declare(engine::Declaration& d) override;

 protected:
  virtual void InitData() = 0;    // fills the view
  virtual void UnloadData() = 0;  // gives back what that loaded

 private:
  friend class BaseScroller;
  void AtClick();
  engine::Ref<engine::Button> button;
  engine::Ref<BaseScroller> scroller;
  ScrollerData data;
  bool isFocused = false;
};
