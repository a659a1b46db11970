#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "toolkit/lists/BaseScrollerItem.h"

class ScrollRectNoMultiTouch;

// The sections of the store, one after another. Entries are copies of templates, and each goes into the holder of its kind. What
// holds nothing isn't seen.
class PanelScroller : public engine::RectPart {
 public:
  using Item = engine::Ref<BaseScrollerItem>;
  engine::Callback<const ScrollerData&> onItemSelectedCallback;

  Item AddItem(Item itemTemplate, const ScrollerData& data);
  Item AddDivider(const std::string& section, Item itemTemplate, const ScrollerData& title);  // "Cards"
  void RemoveItem(const ScrollerData& data);
  Item GetItem(const ScrollerData& data) const;  // none
  const std::vector<Item>& Items() const { return items; }
  template <class T> std::vector<engine::Ref<T>> ItemsOf() const {
    std::vector<engine::Ref<T>> all;
    for (const Item& item : items)
      if (engine::Ref<T> one = item.template As<T>()) all.push_back(one);
    return all;
  }
  void ForceRefreshData();
  void UpdateLayout();  // after changes it comes by itself
  // Glides to the section that the entry belongs to, or until the offer that it is can be seen; from another tab once this one has
  // come to rest.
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
  // Units that the content has to move: until the part stands at the beginning, or no further than it takes to see all of it.
  engine::Vector2 WayTo(const engine::RectTransform& part, bool justIntoSight) const;

  engine::Ref<ScrollRectNoMultiTouch> scroller;
  std::vector<Item> items;  // in the order in which they came
  std::vector<engine::Subscription> presses;
  engine::Ref<engine::RunningRoutine> focusing;
  engine::Ref<engine::SceneObject> inSight;  // the section that the player looks at
  bool layoutChanged = false;
};
