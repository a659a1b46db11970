#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

// The background picture behind the event panels. A new picture fades in over the last one. It is darkened while no panel is shown:
// without the panel's own shades it would flash up.
class EventsBackground : public engine::RectPart {
 public:
  void RefreshBackground(engine::Ref<engine::Texture> newBg);
  void Darken(bool dark, float panelFade);  // panelFade: s in which the panel fades

  void AtCreation() override { HideAll(); }
  void AtDisable() override { HideAll(); }
  void Declare(engine::Declaration& d) override;

 private:
  void HideAll();
  void ResetBG();
  engine::Ref<engine::RawImage> backgroundTop, backgroundBot;
  engine::Ref<engine::CanvasGroup> night;
};
