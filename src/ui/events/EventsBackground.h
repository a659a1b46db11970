#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

// Behind the panels of all events: the place of the one that is shown. A new place fades in over the last. While there is no panel
// it lies in the dark: the panels' own shades have gone with them, and it would flash up.
class EventsBackground : public engine::RectPart {
 public:
  void RefreshBackground(engine::Ref<engine::Texture> newBg);
  void Darken(bool dark, float panelFade);  // s in which the panel goes or comes

  void AtCreation() override { HideAll(); }
  void AtDisable() override { HideAll(); }
  void Declare(engine::Declaration& d) override;

 private:
  void HideAll();
  void ResetBG();
  engine::Ref<engine::RawImage> backgroundTop, backgroundBot;
  engine::Ref<engine::CanvasGroup> night;
};
