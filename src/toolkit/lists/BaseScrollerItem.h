#pragma once
#include "engine/core/Pointers.h"
#include "engine/interface/Button.h"
#include "toolkit/lists/ScrollerData.h"

class BaseScroller;

// An item of a list: an object that shows the entry assigned to it, and is inactive without one. Its button selects the entry.
class BaseScrollerItem : public engine::RectPart {
 public:
  void SetData(const ScrollerData& data);
  void ForceRefreshData();  // shows the same entry again, for example after a change of language
  const ScrollerData& Data() const { return data; }
  template <class T> T Data() const { return data.As<T>(); }
  engine::Ref<engine::Button> Button() const { return button; }  // null if the item can't be pressed
  engine::Ref<engine::RectTransform> RectTransform() const { return &rect; }

  // Called in lists that turn page by page: OnFocused when the list moves to this item, OnFocusLost when it moves to another item.
  // OnFocused is called again in each frame until the item is in the middle.
  virtual void OnFocused() { isFocused = true; }
  virtual void OnFocusLost() { isFocused = false; }
  // Called when the item is selected (true) or deselected (false), to change its look. An item can refuse to be selected by
  // returning false.
  virtual bool OnSelected(bool) { return true; }

  void AtDestruction() override { UnloadData(); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool IsFocused() const { return isFocused; }

 protected:
  virtual void InitData() = 0;    // shows the entry; can be called again for the same one
  virtual void UnloadData() = 0;  // releases what InitData has loaded; can be called for an empty item

 private:
  friend class BaseScroller;
  void AtClick();
  engine::Ref<engine::Button> button;
  engine::Ref<BaseScroller> scroller;  // the list that the item belongs to
  ScrollerData data;
  bool isFocused = false;
};
