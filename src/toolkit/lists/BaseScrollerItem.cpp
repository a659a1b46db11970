#include "toolkit/lists/BaseScrollerItem.h"
#include "engine/core/Declaration.h"
#include "toolkit/lists/BaseScroller.h"

void BaseScrollerItem::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(button);
}

void BaseScrollerItem::SetData(const ScrollerData& to) {
  object->SetActive(bool(to));
  if (to == data) return;
  if (data) UnloadData();
  data = to;
  if (data) InitData();
}
// Doesn't call UnloadData first, so InitData has to replace what it loaded before.
void BaseScrollerItem::ForceRefreshData() {
  if (data) InitData();
  else UnloadData();
}

void BaseScrollerItem::AtClick() {
  if (scroller) scroller->OnItemClicked(this, SelectionCallback::Send);
}
