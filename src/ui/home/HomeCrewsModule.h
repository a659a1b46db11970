#pragma once
#include "ui/home/HomeScreenModule.h"

class DynamicHeadlineGroup;

// The crews tab, which only announces this future feature.
class HomeCrewsModule : public HomeScreenModule {
 public:
  void OnScreenSlidingStarts(bool slideIn) override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  void ReleaseBackground();

  // ---- set by the template
  engine::Ref<DynamicHeadlineGroup> headline;
  engine::Ref<engine::RawImage> Background;
  engine::Ref<engine::CanvasGroup> gradient;  // covers the tab while it is outside of the screen
};
