#pragma once
#include <string>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "toolkit/lists/BaseScrollerItem.h"

class ScrollRectNoMultiTouch;

struct FocusOptions {
  bool waitForSlide = false;  // true: scrolls only after the tab has slid in
  engine::Callback<> onArrived;
};

// The sections of the store, one after another. The list runs down on narrow screens, and to the right on wide screens. A section
// contains holders, and each holder the items of one kind, which are copies of templates. The packs of gold have two holders: one
// for the first three, and one for the others. Empty sections are hidden.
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
    std::vector<engine::Ref<T>> matches;
    for (const Item& item : items)
      if (engine::Ref<T> match = item.template As<T>()) matches.push_back(match);
    return matches;
  }
  void ForceRefreshData();  // updates all items, for example after a change of language
  void UpdateLayout();      // called automatically after changes
  // Scrolls to the item's section; for an offer, only until the offer itself is visible, since it may be far from the section's
  // start.
  void FocusOnItem(Item item, const FocusOptions& options = {});

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  Item Add(Item itemTemplate, const ScrollerData& data, const std::string& holder);
  engine::Ref<engine::SceneObject> FirstVisibleSection() const;
  void OnOrientationChanged(bool);
  engine::Routine Focus(Item item, FocusOptions options);

  // ---- positions along the list, in units
  struct Span {
    float start;
    float end;
  };
  enum class ScrollTo { Start, FullyVisible };
  Span SpanOf(const engine::RectTransform& rect) const;
  engine::Vector2 AlongList(float distance) const;  // converts a distance along the list to a movement of its content
  // These return the distance by which the list has to scroll towards its beginning; negative: towards its end.
  float ScrollOffsetToItem(const BaseScrollerItem& item) const;
  float ScrollOffsetTo(const engine::RectTransform& target, ScrollTo place = ScrollTo::Start) const;

  engine::Ref<ScrollRectNoMultiTouch> scroller;
  std::vector<Item> items;  // in the order of their creation
  std::vector<engine::Subscription> pressSubscriptions;
  engine::Ref<engine::RunningRoutine> focusRoutine;
  engine::Ref<engine::SceneObject> visibleSection;  // the first one in view; stays in view after a rotation
  bool layoutChanged = false;
};
