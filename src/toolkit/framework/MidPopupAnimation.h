#pragma once
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"

// The opening and closing animation of RacingForPinksPopup, in real time: the overlay fades in, then the panel grows.
class MidPopupAnimation : public engine::Component {
 public:
  void AnimateIn();
  void AnimateOut(engine::Callback<> callback);  // callback: called once the overlay has faded out
  void Declare(engine::Declaration& d) override;

 private:
  void ShowPanel() { panel->object->SetActive(true); }
  void HidePanel() { panel->object->SetActive(false); }
  engine::Ref<engine::RectTransform> panel;
  engine::Ref<engine::Image> overlay;
  AnimationDefinition openAnimation = AnimationDefinition::Get("popupOpen");
  AnimationDefinition closeAnimation = AnimationDefinition::Get("popupClose");
  AnimationDefinition fadeBgAnimation = AnimationDefinition::Get("popupBgFade");
  float openStartScale = .5f;
  float closeEndScale = .9f;
};
