/*
 * Leaves scrolling to the engine's ScrollView: the direction, the content and the blocking all go
 * through scrollPanel, so AtLoaded has to find it before any of them is used.
 */
#include "toolkit/lists/BaseSmoothScroller.h"
#include "engine/core/Declaration.h"
#include "engine/interface/ScrollView.h"

using namespace engine;

void BaseSmoothScroller::Declare(Declaration& d) {
  BaseScroller::Declare(d);
  OPTIONAL(scrollPanel);
}

void BaseSmoothScroller::AtLoaded() {
  BaseScroller::AtLoaded();
  if (!scrollPanel) scrollPanel = object->Get<ScrollView>();
}

void BaseSmoothScroller::AtEnable() {
  BaseScroller::AtEnable();
  // Otherwise, momentum left from before could carry the list on.
  scrollPanel->StopMovement();
}

Ref<RectTransform> BaseSmoothScroller::Contents() const { return scrollPanel->Content(); }
bool BaseSmoothScroller::ScrollHorizontal() const { return scrollPanel->IsHorizontal(); }
bool BaseSmoothScroller::ScrollVertical() const { return scrollPanel->IsVertical(); }

void BaseSmoothScroller::BlockAllScrolling(bool blocked) {
  BaseScroller::BlockAllScrolling(blocked);
  scrollPanel->SetEnabled(!blocked);
}
