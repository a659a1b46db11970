#pragma once
#include "toolkit/lists/BaseScroller.h"

namespace engine {
class ScrollView;
}

// A list that scrolls with the engine's scroll view.
class BaseSmoothScroller : public BaseScroller {
 public:
  engine::Ref<engine::RectTransform> Contents() const override;
  bool ScrollHorizontal() const override;
  bool ScrollVertical() const override;
  void BlockAllScrolling(bool blocked) override;

  void AtLoaded() override;
  void AtEnable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Ref<engine::ScrollView> scrollPanel;  // default: the scroll view on the same object
};
