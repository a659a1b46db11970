#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

// Behind the panels of all events: the place of the one that is shown. A new place fades in over the last.
class EventsBackground : public engine::RectPart {
 public:
  void RefreshBackground(engine::Ref<engine::Texture> newBg);
  void RefreshCommunityOverlays();  // a car under a cloth, and the cloth
  void HideCommunityOverlays();

  void AtCreation() override { HideAll(); }
  void AtDisable() override { HideAll(); }
  void AtDestruction() override { Kill(tweenDelay); }
  void Declare(engine::Declaration& d) override;

 private:
  void HideAll();
  void ResetBG();
  engine::Ref<engine::RawImage> backgroundTop, backgroundBot, communityOverlayForeground, communityOverlayBackground;
  engine::Ref<engine::Tween> tweenDelay;
};
