#pragma once
#include <string>
#include "engine/animation/Sequence.h"
#include "toolkit/framework/AnimationDefinition.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "ui/dialogue/StoryCharacterImage.h"

namespace UI::Popups {

// Base of the animated panels: the plate unfolds, then speaker, text and finally the button appear. A derived panel decides in
// Initialize which text the button has.
class ConversationRevealModule : public ConversationPopupBaseModule {
 public:
  engine::Ref<KovraButton> Button() const { return m_NextButton; }

  void AnimateIn() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void Initialize() override;
  void SetCharacterImage() override;
  void SetButton(const std::string& copy);  // "": no button; a button with a new text is revealed again
  enum class Plate { Unfolds, IsOpen };     // IsOpen: for further lines in the same panel
  void Reveal(Plate plate);
  virtual void RevealButton();  // called after the text has appeared

  static constexpr float textSlideDistance = 20;  // units
  float textStartOffset = -textSlideDistance;     // from where the text slides in; negative: from the left

  // ---- set by the template
  engine::Ref<engine::RectTransform> m_RevealContainer;  // the plate
  engine::Ref<engine::CanvasGroup> m_CopyGroup;
  engine::Ref<engine::CanvasGroup> m_CharacterInfoGroup;  // name and role of the speaker; may be absent
  engine::Ref<StoryCharacterImage> m_StoryCharacterImage;
  engine::Ref<KovraButton> m_NextButton;
  engine::Ref<engine::TextLabel> m_ButtonLabel;
  engine::Ref<engine::RectTransform> m_GoOnMark;  // shown instead of a button if a touch anywhere continues; may be absent
  AnimationDefinition m_RevealMaskCurve;          // how the plate unfolds
  AnimationDefinition m_TextRevealCurve;          // how the speaker and the texts appear

 private:
  void FinishReveal();  // skips to the end of the animation
  // These add a part to revealSequence, in which the part begins to appear at startTime (s).
  void RevealSpeaker(float startTime);
  void RevealText(float startTime);
  void RevealCharacterInfo(float startTime);
  void Speak();  // moves the speaker's mouth for as long as the text takes
  bool CanTouchContinue() const;

  engine::Ref<engine::Sequence> revealSequence;
  bool isButtonRevealed = false;
};

}  // namespace UI::Popups
