#include "ui/dialogue/ConversationRevealModule.h"
#include "engine/core/Declaration.h"
#include "game/data/sheets/audio/sounds.h"
#include "ui/dialogue/ConversationPopup.h"

using namespace engine;

namespace UI::Popups {

void ConversationRevealModule::Declare(Declaration& d) {
  ConversationPopupBaseModule::Declare(d);
  FIELD(m_RevealContainer);
  FIELD(m_CopyGroup);
  FIELD(m_StoryCharacterImage);
  FIELD(m_NextButton);
  FIELD(m_ButtonLabel);
  FIELD(m_RevealMaskCurve);
  FIELD(m_TextRevealCurve);
  OPTIONAL(m_CharacterInfoGroup);
  OPTIONAL(m_GoOnMark);
}
void ConversationRevealModule::AtDestruction() {
  Kill(revealSequence);
  ConversationPopupBaseModule::AtDestruction();
}

void ConversationRevealModule::SetCharacterImage() { m_StoryCharacterImage->Bind(character, line.Mood()); }

// A button with a new text plays its reveal animation again.
void ConversationRevealModule::SetButton(const std::string& copy) {
  if (copy != m_ButtonLabel->Text()) isButtonRevealed = false;
  m_ButtonLabel->SetText(copy);
  if (copy.empty() || !isButtonRevealed) m_NextButton->object->SetActive(false);
  if (m_GoOnMark) m_GoOnMark->object->SetActive(false);
}

void ConversationRevealModule::RevealButton() {
  if (m_ButtonLabel->Text().empty()) {
    const bool canContinue = clickThroughButton && clickThroughButton->IsActive() && (!Popup || Popup->ReactsToTouches());
    if (m_GoOnMark && canContinue) m_GoOnMark->object->SetActive(true);
    return;
  }
  m_NextButton->object->SetActive(true);
  CanvasGroup()->SetInteractable(true);  // the button can be pressed, even if touches beside it reach the race
  if (isButtonRevealed) return;
  isButtonRevealed = true;
  m_NextButton->PlayRevealAnimation();
}

void ConversationRevealModule::Speak() { m_StoryCharacterImage->Speak(GetDescription().size()); }
void ConversationRevealModule::StopReveal() {
  if (revealSequence) revealSequence->CompleteWithCallbacks();
}

void ConversationRevealModule::AnimateIn() {
  Data_Audio::sounds().UIGameSmallDialogueOpen()->Play();
  Reveal(/*withPlate=*/true);
}

void ConversationRevealModule::Reveal(bool withPlate) {
  StopReveal();
  const float plateDuration = withPlate ? m_RevealMaskCurve.duration : 0, textDuration = m_TextRevealCurve.duration;
  const Ref<engine::RectTransform> textRect = &m_CopyGroup->rect;
  const Ref<RawImage> speaker = m_StoryCharacterImage->Image();
  revealSequence = Sequence::Create();
  if (withPlate) {
    m_RevealContainer->SetLocalScale(Vector3(1, 0, 1));
    revealSequence->Insert(0, Tween::Scale(m_RevealContainer, 1, plateDuration)->SetEase(m_RevealMaskCurve.curve));
  }
  if (withPlate || character != previousCharacter) {
    speaker->SetAlpha(0);
    speaker->rect.SetAnchoredPosition(speaker->rect.AnchoredPosition() - Vector2(0, 40));
    revealSequence->Insert(plateDuration * .5f,
        Tween::AnchorMoveY(&speaker->rect, speaker->rect.AnchoredPosition().y + 40, textDuration)
            ->SetEase(m_TextRevealCurve.curve));
    revealSequence->Insert(plateDuration * .5f, Tween::Fade(speaker, 1, textDuration * .6f)->SetEase(Ease::Linear));
  }
  m_CopyGroup->SetAlpha(0);
  const float textX = textRect->AnchoredPosition().x;
  textRect->SetAnchoredPosition({textX + textStartOffset, textRect->AnchoredPosition().y});
  revealSequence->Insert(plateDuration, Tween::AnchorMoveX(textRect, textX, textDuration)->SetEase(m_TextRevealCurve.curve));
  revealSequence->Insert(plateDuration, Tween::Fade(m_CopyGroup, 1, textDuration)->SetEase(Ease::Linear));
  if (m_CharacterInfoGroup) {
    m_CharacterInfoGroup->SetAlpha(0);
    revealSequence->Insert(
        plateDuration + textDuration * .5f, Tween::Fade(m_CharacterInfoGroup, 1, textDuration)->SetEase(Ease::Linear));
  }
  revealSequence->InsertCallback(plateDuration, To<&ConversationRevealModule::Speak>(this));
  revealSequence->InsertCallback(plateDuration + textDuration * 1.5f, To<&ConversationRevealModule::RevealButton>(this));
  revealSequence->SetUnscaled()->SetTarget(object);
}

}  // namespace UI::Popups
