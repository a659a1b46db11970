/*
 * Plays the entrance of a dialogue panel as one sequence, whose callbacks start the speaker's
 * mouth and finally bring up the button or the go-on mark. For each line, Initialize completes the
 * old sequence, SetButton stores the new button text, and Reveal builds the next sequence. Whether
 * the button has been revealed is remembered between lines, so a button with the same text stays
 * in place.
 */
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
  // Killed instead of completed, so that Speak and RevealButton aren't called on a panel that is
  // going away.
  Kill(revealSequence);
  ConversationPopupBaseModule::AtDestruction();
}

void ConversationRevealModule::Initialize() {
  FinishReveal();  // the animation of the previous line may still run, and would reveal that line's button
  ConversationPopupBaseModule::Initialize();
}

void ConversationRevealModule::SetCharacterImage() { m_StoryCharacterImage->Bind(character, line.Mood()); }

// ---- the button, or the mark in its place

void ConversationRevealModule::SetButton(const std::string& copy) {
  // Has to compare before the label is overwritten. From "Continue" to "Continue" the button stays
  // visible; from "Continue" to "Accept" it is hidden until RevealButton.
  if (copy != m_ButtonLabel->Text()) isButtonRevealed = false;
  m_ButtonLabel->SetText(copy);
  if (copy.empty() || !isButtonRevealed) m_NextButton->object->SetActive(false);
  if (m_GoOnMark) m_GoOnMark->object->SetActive(false);
}

void ConversationRevealModule::RevealButton() {
  const bool hasButton = !m_ButtonLabel->Text().empty();
  if (!hasButton) {
    // The mark promises that a touch continues, so it appears only if one really does.
    if (m_GoOnMark && CanTouchContinue()) m_GoOnMark->object->SetActive(true);
    return;
  }
  m_NextButton->object->SetActive(true);
  CanvasGroup()->SetInteractable(true);  // SetupClickthroughButton may have disabled the panel
  // A button that kept its text is already in view and doesn't play its animation again.
  if (isButtonRevealed) return;
  isButtonRevealed = true;
  m_NextButton->PlayRevealAnimation();
}

bool ConversationRevealModule::CanTouchContinue() const {
  const bool takesTouches = clickThroughButton && clickThroughButton->IsActive();
  // A panel without a popup depends on the click-through button alone.
  return takesTouches && (!Popup || Popup->ReactsToTouches());
}

// ---- animation

void ConversationRevealModule::AnimateIn() {
  Data_Audio::sounds().UIGameSmallDialogueOpen()->Play();
  Reveal(Plate::Unfolds);
}

void ConversationRevealModule::FinishReveal() {
  // Running the callbacks as well brings the skipped line to its full end state, including its
  // button or mark.
  if (revealSequence) revealSequence->CompleteWithCallbacks();
}

void ConversationRevealModule::Reveal(Plate plate) {
  // Besides stopping the old animation, this puts all parts in their final places, which
  // RevealSpeaker and RevealText read as their targets. If a speaker were stopped 20 units too
  // low, it would stay that much lower from then on.
  FinishReveal();
  revealSequence = Sequence::Create();

  const bool isUnfolding = plate == Plate::Unfolds;
  // An open plate takes no time, so the text starts at 0.
  const float plateDuration = isUnfolding ? m_RevealMaskCurve.duration : 0;
  if (isUnfolding) {
    m_RevealContainer->SetLocalScale(Vector3(1, 0, 1));
    revealSequence->Insert(0, Tween::Scale(m_RevealContainer, 1, plateDuration)->SetEase(m_RevealMaskCurve.curve));
  }

  // Speaker, text and the speaker's name take textDuration each. Each starts before the previous one is complete.
  const float textDuration = m_TextRevealCurve.duration;
  const float textStart = plateDuration;
  // A speaker who stays the same between lines remains on screen without a new entrance.
  if (isUnfolding || character != previousCharacter) RevealSpeaker(plateDuration * .5f);
  RevealText(textStart);
  if (m_CharacterInfoGroup) RevealCharacterInfo(textStart + textDuration * .5f);
  revealSequence->InsertCallback(textStart, To<&ConversationRevealModule::Speak>(this));

  // With a plate of .4 s and texts of .6 s, the speaker runs from .2 to .8, the text from .4 to 1,
  // the name from .7 to 1.3, and the button follows at 1.3.
  const float allTextsRevealed = textStart + textDuration * 1.5f;
  revealSequence->InsertCallback(allTextsRevealed, To<&ConversationRevealModule::RevealButton>(this));
  // Unscaled, so that the panel also opens while game time is stopped.
  revealSequence->SetUnscaled()->SetTarget(object);
}

// The speaker rises a little while fading in.
void ConversationRevealModule::RevealSpeaker(float startTime) {
  constexpr float rise = 40;  // units
  const float duration = m_TextRevealCurve.duration;
  // With a duration of .5 s, the speaker is opaque after .3 s and still rises for another .2 s.
  const float fadeDuration = duration * .6f;
  const Ref<RawImage> speaker = m_StoryCharacterImage->Image();
  const Vector2 finalPosition = speaker->rect.AnchoredPosition();
  speaker->SetAlpha(0);
  speaker->rect.SetAnchoredPosition(finalPosition - Vector2(0, rise));
  revealSequence->Insert(
      startTime, Tween::AnchorMoveY(&speaker->rect, finalPosition.y, duration)->SetEase(m_TextRevealCurve.curve));
  revealSequence->Insert(startTime, Tween::Fade(speaker, 1, fadeDuration)->SetEase(Ease::Linear));
}

// The text slides in from the side while fading in.
void ConversationRevealModule::RevealText(float startTime) {
  const float duration = m_TextRevealCurve.duration;
  const Ref<engine::RectTransform> textRect = &m_CopyGroup->rect;
  const Vector2 finalPosition = textRect->AnchoredPosition();
  m_CopyGroup->SetAlpha(0);
  // With the default offset of -20, a text whose place is x = 100 starts at 80.
  textRect->SetAnchoredPosition({finalPosition.x + textStartOffset, finalPosition.y});
  revealSequence->Insert(startTime, Tween::AnchorMoveX(textRect, finalPosition.x, duration)->SetEase(m_TextRevealCurve.curve));
  revealSequence->Insert(startTime, Tween::Fade(m_CopyGroup, 1, duration)->SetEase(Ease::Linear));
}

void ConversationRevealModule::RevealCharacterInfo(float startTime) {
  m_CharacterInfoGroup->SetAlpha(0);
  revealSequence->Insert(startTime, Tween::Fade(m_CharacterInfoGroup, 1, m_TextRevealCurve.duration)->SetEase(Ease::Linear));
}

void ConversationRevealModule::Speak() { m_StoryCharacterImage->Speak(GetDescription().size()); }

}  // namespace UI::Popups
