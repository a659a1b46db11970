/*
 * Plays a scripted lesson on the dial. A HUD event starts a coroutine that fades in the
 * background, opens the instruction popup, swings the needle into the green zone and waits until
 * the popup is gone. Both the end of the coroutine and the disabling of the component lead to
 * EndTutorial, which brightens the dial again and clears the flag that the race intro waits for.
 * mActive pairs start and end, so a repeated call of either does nothing.
 */
#include "ui/hud/gauges/UITachoTutorial.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/race/session/ITachoDataProvider.h"
#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/dialogue/ConversationPopupTutorialModule.h"
#include "ui/hud/gauges/UITacho.h"

using namespace engine;

namespace UI {

REGISTER(UITachoTutorial);

void UITachoTutorial::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Background);
  FIELD(m_RestOfDial);
  FIELD(m_NeedleAccelerateTime);
}

void UITachoTutorial::AtCreation() {
  mTacho = object->Get<UITacho>();
  // Has to be read before StartTutorial sets the alpha to 0: it is the target of the fade-in and
  // also determines how dark the dial gets.
  mBackgroundAlpha = m_Background->Alpha();
  m_Background->object->SetActive(false);
}

void UITachoTutorial::AtEnable() { GameEvents::EngineHUDEventTriggered.Add<&UITachoTutorial::OnHUDEvent>(this); }

void UITachoTutorial::AtDisable() {
  GameEvents::EngineHUDEventTriggered.Remove<&UITachoTutorial::OnHUDEvent>(this);
  EndTutorial();  // otherwise the race would wait for an inactive dial
}

void UITachoTutorial::OnHUDEvent(const EngineHUDEvent& event) {
  if (event.eventType == HUD_EVENT_TYPE::raceTachoTutorialStart) StartTutorial();
}

void UITachoTutorial::StartTutorial() {
  if (mActive) return;
  mActive = true;
  m_Background->object->SetActive(true);
  m_Background->SetAlpha(0);
  DarkenRestOfDial();
  mTutorialCoroutine = StartRoutine(RunTutorial());
}

static void FadeAll(const std::vector<Ref<Graphic>>& graphics, float alpha) {
  for (const Ref<Graphic>& graphic : graphics) {
    // An earlier fade may still be running, for example if the tutorial ends while the dial is
    // darkening, and would compete with the new one.
    Tween::KillAll(graphic);
    Tween::Fade(graphic, alpha, .25f)->SetUnscaled();
  }
}

void UITachoTutorial::DarkenRestOfDial() {
  const auto provider = mTacho->Data();
  const float greenStart = provider ? provider->TachoGreenStart() : 0;
  // Without data the zone spans the whole dial, so no number is darkened.
  const float greenEnd = provider ? greenStart + provider->TachoGreenSize() : 1;
  const auto& numbers = mTacho->NumberRectTransforms();
  const float lastIndex = float(numbers.size()) - 1;  // the numbers divide the dial into equal parts, from end to end
  constexpr float tolerance = .001f;                  // for numbers right at the edges of the zone
  // Kept as a member so that EndTutorial brightens exactly the parts that were darkened here.
  mDarkened = m_RestOfDial;
  for (size_t i = 0; i < numbers.size(); ++i) {
    // With 9 numbers and a green zone from 0.5 to 0.75, the indices 4, 5 and 6 are at 0.5, 0.625
    // and 0.75 and stay bright, the outer two thanks to the tolerance.
    const float place = float(i) / lastIndex;  // 0 to 1
    const bool isGreen = place > greenStart - tolerance && place < greenEnd + tolerance;
    if (!isGreen) mDarkened.push_back(numbers[i]->object->Get<Graphic>());
  }
  // A background with an alpha of 0.7 leaves 0.3 of the brightness, so the parts fade to 0.3.
  const float asDarkAsBackground = 1 - mBackgroundAlpha;  // the dial stands in front of the dark background
  FadeAll(mDarkened, asDarkAsBackground);
}

Routine UITachoTutorial::RunTutorial() {
  co_await Tween::Fade(m_Background, mBackgroundAlpha, .25f)->SetDelay(.25f)->SetUnscaled();
  mCanCloseInstructionPopup = false;
  OpenInstruction();
  co_await RealSeconds(1);
  if (const auto provider = mTacho->Data()) {
    const float middle = provider->TachoGreenStart() + provider->TachoGreenSize() * .5f;
    co_await Tween::Value(this, 0, middle, m_NeedleAccelerateTime, [this](float value) { mTacho->SetValue(value); })
        ->SetEase(Ease::OutBack, /*overshoot=*/1.2f)
        ->SetUnscaled();
  }
  // Also reached without data, when the needle doesn't move. If no popup could be opened, the loop
  // ends at once and the race isn't held up.
  mCanCloseInstructionPopup = true;
  while (mInstructionPopup && mInstructionPopup->object->IsActive()) co_await NextFrame();
  EndTutorial();
}

void UITachoTutorial::OpenInstruction() {
  constexpr Vector2 aboveTheDial{0, 100};
  mInstructionPopup = Popups::ConversationPopup::CacheRaceConvoPopup(
      Data_UI::TutorialPopup().Tutorial_Tacho_Wrenna(), {.PanelOffset = aboveTheDial, .BlockClickThrough = true});
  if (!mInstructionPopup) return;
  if (const auto panel = mInstructionPopup->GetModuleAs<Popups::ConversationPopupTutorialModule>())
    panel->SetButtonCallback(To<&UITachoTutorial::OnInstructionButtonPressed>(this));
  UIPopupManager::Instance()->ActivatePopup(mInstructionPopup);
}

void UITachoTutorial::OnInstructionButtonPressed() {
  if (mCanCloseInstructionPopup && mInstructionPopup) mInstructionPopup->ClosePopup();
}

void UITachoTutorial::EndTutorial() {
  if (!mActive) return;
  mActive = false;
  if (mTutorialCoroutine)
    mTutorialCoroutine->Stop();  // RunTutorial may have called this function; it then ends when the function returns
  if (mInstructionPopup && !mInstructionPopup->IsClosing()) mInstructionPopup->ClosePopup();
  // The fade-in may still be delayed or running and would bring the background back.
  Tween::KillAll(m_Background);
  Tween::Fade(m_Background, 0, .25f)->SetEase(Ease::InQuad)->SetUnscaled();
  FadeAll(mDarkened, 1);
  KovraEngine::TachoGameRaceIntro::TutorialRunning = false;  // the intro waits for this
}

}  // namespace UI
