#pragma once
#include "engine/animation/Tween.h"
#include "toolkit/framework/AnimationDefinition.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "ui/dialogue/StoryCharacterImage.h"

namespace UI::Popups {

// Base of the panels that unfold: the plate opens, the speaker steps in, the words follow, and at last the button.
class ConversationRevealModule : public ConversationPopupBaseModule {
 public:
  engine::Ref<KovraButton> Button() const { return m_NextButton; }

  void AnimateIn() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void SetCharacterImage() override;
  void SetButton(const std::string& copy);  // "": none
  void Reveal(bool plateToo);
  void StopReveal();            // at its end
  virtual void RevealButton();  // after the words

  engine::Ref<engine::RectTransform> m_RevealContainer;  // the plate
  engine::Ref<engine::CanvasGroup> m_CopyGroup;
  engine::Ref<engine::CanvasGroup> m_CharacterInfoGroup;  // who speaks: comes after the words; may be absent
  engine::Ref<StoryCharacterImage> m_StoryCharacterImage;
  engine::Ref<KovraButton> m_NextButton;
  engine::Ref<engine::TextLabel> m_ButtonLabel;
  engine::Ref<engine::RectTransform> m_GoOnMark;  // in place of a button, where a touch anywhere goes on
  AnimationDefinition m_RevealMaskCurve, m_TextRevealCurve;
  float textFrom = -20;  // units: from which side the words come

 private:
  void Speak();
  engine::Ref<engine::Sequence> reveal;
  bool isButtonRevealed = false;
};

}  // namespace UI::Popups
