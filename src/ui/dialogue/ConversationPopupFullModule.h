#pragma once
#include "engine/animation/Tween.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

namespace UI::Popups {

// A full-screen story scene: the background opens like two shutters, the speaker enters, and the text is typed. A press shows the
// whole text at once, the next one continues.
class ConversationPopupFullModule : public ConversationPopupBaseModule {
 public:
  void OnSkipClick();  // shows the whole text; called by a button that covers the screen while the text is typed
  void AnimateIn() override;
  void AnimateIn_Short() override;
  void AnimateOut(engine::Callback<> onAnimatedOut) override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void Initialize() override;

 private:
  void AnimateTitle();
  void AnimateSpeaker();
  void TypeText();
  void FinishTyping();  // shows the rest of the text at once
  void ShowNextButton();

  engine::Ref<engine::Tween> typeTween;  // null unless a text is being typed

  // ---- set by the template
  engine::Ref<engine::RectTransform> backgroundTop;     // upper shutter
  engine::Ref<engine::RectTransform> backgroundBottom;  // lower shutter
  engine::Ref<engine::Image> lensFlare;
  engine::Ref<engine::CanvasGroup> infoGroup;  // badge, name and role of the speaker
  engine::Ref<KovraButton> nextButton;
  engine::Ref<KovraButton> skipButton;
};

}  // namespace UI::Popups
