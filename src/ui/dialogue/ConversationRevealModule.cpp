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

void ConversationRevealModule::SetButton(const std::string& copy) {
  if (copy != m_ButtonLabel->Text()) isButtonRevealed = false;
  m_ButtonLabel->SetText(copy);
  if (copy.empty() || !isButtonRevealed) m_NextButton->object->SetActive(false);
  if (m_GoOnMark) m_GoOnMark->object->SetActive(false);
}

// Without a button, a mark shows that a touch continues.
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
void ConversationRevealModule::FinishReveal() {
  if (revealSequence) revealSequence->CompleteWithCallbacks();
}

void ConversationRevealModule::AnimateIn() {
  Data_Audio::sounds().UIGameSmallDialogueOpen()->Play();
  Reveal(Plate::Unfolds);
}

void ConversationRevealModule::Reveal(Plate plate) {
  FinishReveal();
  const bool isUnfolding = plate == Plate::Unfolds;
  const float plateDuration = isUnfolding ? m_RevealMaskCurve.duration : 0;
  revealSequence = Sequence::Create();
  if (isUnfolding) {
    m_RevealContainer->SetLocalScale(Vector3(1, 0, 1));
    revealSequence->Insert(0, Tween::Scale(m_RevealContainer, 1, plateDuration)->SetEase(m_RevealMaskCurve.curve));
  }
  if (isUnfolding || character != previousCharacter) RevealSpeaker(plateDuration * .5f);
  RevealText(plateDuration);
  revealSequence->InsertCallback(plateDuration, To<&ConversationRevealModule::Speak>(this));
  // The speaker's name starts half a duration after the text and fades in for a whole one. Then the button appears.
  const float allTextsRevealed = plateDuration + m_TextRevealCurve.duration * 1.5f;
  revealSequence->InsertCallback(allTextsRevealed, To<&ConversationRevealModule::RevealButton>(this));
  revealSequence->SetUnscaled()->SetTarget(object);
}

// The speaker rises a little while fading in.
void ConversationRevealModule::RevealSpeaker(float startTime) {
  constexpr float rise = 40;  // units
  const float duration = m_TextRevealCurve.duration;
  const Ref<RawImage> speaker = m_StoryCharacterImage->Image();
  const Vector2 finalPosition = speaker->rect.AnchoredPosition();
  speaker->SetAlpha(0);
  speaker->rect.SetAnchoredPosition(finalPosition - Vector2(0, rise));
  revealSequence->Insert(
      startTime, Tween::AnchorMoveY(&speaker->rect, finalPosition.y, duration)->SetEase(m_TextRevealCurve.curve));
  revealSequence->Insert(startTime, Tween::Fade(speaker, 1, duration * .6f)->SetEase(Ease::Linear));
}

// The text slides in; name and role of the speaker follow.
void ConversationRevealModule::RevealText(float startTime) {
  const float duration = m_TextRevealCurve.duration;
  const Ref<engine::RectTransform> textRect = &m_CopyGroup->rect;
  const float textX = textRect->AnchoredPosition().x;
  m_CopyGroup->SetAlpha(0);
  textRect->SetAnchoredPosition({textX + textStartOffset, textRect->AnchoredPosition().y});
  revealSequence->Insert(startTime, Tween::AnchorMoveX(textRect, textX, duration)->SetEase(m_TextRevealCurve.curve));
  revealSequence->Insert(startTime, Tween::Fade(m_CopyGroup, 1, duration)->SetEase(Ease::Linear));
  if (!m_CharacterInfoGroup) return;
  m_CharacterInfoGroup->SetAlpha(0);
  revealSequence->Insert(startTime + duration * .5f, Tween::Fade(m_CharacterInfoGroup, 1, duration)->SetEase(Ease::Linear));
}

}  // namespace UI::Popups
