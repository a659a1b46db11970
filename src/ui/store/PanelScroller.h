#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "toolkit/lists/BaseScrollerItem.h"

class ScrollRectNoMultiTouch;

// The sections of the store, one after another. Entries are copies of templates, each in the holder for its kind. Empty sections
// are hidden.
class PanelScroller : public engine::RectPart {
 public:
  using Item = engine::Ref<BaseScrollerItem>;
  engine::Callback<const ScrollerData&> onItemSelectedCallback;

  Item AddItem(Item itemTemplate, const ScrollerData& data);
  Item AddDivider(const std::string& section, Item itemTemplate, const ScrollerData& title);  // section: such as "Cards"
  void RemoveItem(const ScrollerData& data);
  Item GetItem(const ScrollerData& data) const;  // null if there is none
  const std::vector<Item>& Items() const { return items; }
  template <class T> std::vector<engine::Ref<T>> ItemsOf() const {
    std::vector<engine::Ref<T>> all;
    for (const Item& item : items)
      if (engine::Ref<T> one = item.template As<T>()) all.push_back(one);
    return all;
  }
  void ForceRefreshData();
  void UpdateLayout();  // called automatically after changes
  // Scrolls to the entry's section; for an offer, only until the offer itself is visible. waitForSlide: waits until the tab has
  // slid in.
  void FocusOnItem(Item item, bool waitForSlide, const engine::Callback<>& arrived = {});

  void AtCreation() override;
  void AtDestruction() override;
  void AtEnable() override;
  void AtDisable() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  Item Add(Item itemTemplate, const ScrollerData& data, const std::string& holder);
  engine::Ref<engine::SceneObject> SectionInSight() const;
  void OnTurned(bool);
  engine::Routine Focus(Item item, bool waitForSlide, engine::Callback<> arrived);
  // Returns by how many units the content has to move until the part is at the beginning of the view; justIntoSight: only until all
  // of the part is visible.
  engine::Vector2 ScrollOffsetTo(const engine::RectTransform& part, bool justIntoSight) const;

  engine::Ref<ScrollRectNoMultiTouch> scroller;
  std::vector<Item> items;  // in the order of their creation
  std::vector<engine::Subscription> presses;
  engine::Ref<engine::RunningRoutine> focusing;
  engine::Ref<engine::SceneObject> inSight;  // the first section in view
  bool layoutChanged = false;
};
