#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

// The background picture behind the event panels. A new picture fades in over the previous one. Each panel lays a shadow over the
// picture; while no panel is shown, the picture is darkened instead, so that it doesn't flash up.
class EventsBackground : public engine::RectPart {
 public:
  void RefreshBackground(engine::Ref<engine::Texture> newBg);
  void Darken(float panelFadeDuration);    // while a panel fades out; panelFadeDuration: s
  void Brighten(float panelFadeDuration);  // while the next panel fades in; panelFadeDuration: s

  void AtCreation() override { HideAll(); }
  void AtDisable() override { HideAll(); }
  void Declare(engine::Declaration& d) override;

 private:
  void HideAll();
  void ResetBG();                               // called when the new picture is fully visible
  engine::Ref<engine::RawImage> backgroundTop;  // the new picture, while it fades in
  engine::Ref<engine::RawImage> backgroundBot;  // the current picture
  engine::Ref<engine::CanvasGroup> night;       // darkens both pictures
};
