#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

// The background picture behind the event panels. A new picture fades in over the last one. Panels shade the picture themselves;
// while none is shown, it is darkened instead, since it would flash up otherwise.
class EventsBackground : public engine::RectPart {
 public:
  void RefreshBackground(engine::Ref<engine::Texture> newBg);
  // Hide the change of pictures while a panel fades out, and the next one in. panelFadeDuration: s
  void Darken(float panelFadeDuration);
  void Brighten(float panelFadeDuration);

  void AtCreation() override { HideAll(); }
  void AtDisable() override { HideAll(); }
  void Declare(engine::Declaration& d) override;

 private:
  void HideAll();
  void ResetBG();
  engine::Ref<engine::RawImage> backgroundTop;
  engine::Ref<engine::RawImage> backgroundBot;
  engine::Ref<engine::CanvasGroup> night;
};
