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
    Tween::KillAll(graphic);
    Tween::Fade(graphic, alpha, .25f)->SetUnscaled();
  }
}

void UITachoTutorial::DarkenRestOfDial() {
  mDarkened = m_RestOfDial;
  const auto provider = mTacho->Data();
  const auto& numbers = mTacho->NumberRectTransforms();
  // The dial has a number for each eighth of its range.
  const int firstNumber = provider ? int(std::ceil(8 * provider->TachoGreenStart())) : 0;
  const int lastNumber = firstNumber + (provider ? int(8 * provider->TachoGreenSize()) : 8);
  for (int i = 0; i < int(numbers.size()); ++i)
    if (i < firstNumber || i > lastNumber) mDarkened.push_back(numbers[size_t(i)]->object->Get<Graphic>());
  FadeAll(mDarkened, 1 - mBackgroundAlpha);
}

Routine UITachoTutorial::RunTutorial() {
  co_await Tween::Fade(m_Background, mBackgroundAlpha, .25f)->SetDelay(.25f)->SetUnscaled();
  mCanCloseInstructionPopup = false;
  OpenInstruction();
  co_await RealSeconds(1);
  if (const auto provider = mTacho->Data()) {
    const float middle = provider->TachoGreenStart() + provider->TachoGreenSize() * .5f;
    const std::function<float()> from = [] { return 0.f; };
    const std::function<void(float)> set = [this, middle](float progress) { mTacho->SetValue(middle * progress); };
    co_await Tween::Value<float>(this, from, set, 1, m_NeedleAccelerateTime)
        ->SetEase(Ease::OutBack, /*overshoot=*/1.2f)
        ->SetUnscaled();
  }
  mCanCloseInstructionPopup = true;
  while (mInstructionPopup && mInstructionPopup->object->IsActive()) co_await NextFrame();
  EndTutorial();
}

void UITachoTutorial::OpenInstruction() {
  constexpr Vector2 aboveTheDial{0, 100};
  mInstructionPopup = Popups::ConversationPopup::CacheRaceConvoPopup(Data_UI::TutorialPopup().Tutorial_Tacho_Wrenna(),
      {.PanelOffset = aboveTheDial, .BlockClickThrough = true, .AllowModalClickToClose = false});
  if (!mInstructionPopup) return;
  mInstructionPopup->GetModuleAs<Popups::ConversationPopupTutorialModule>()->SetButtonCallback(
      To<&UITachoTutorial::OnInstructionButtonPressed>(this));
  UIPopupManager::Instance()->ActivatePopup(mInstructionPopup);
}

void UITachoTutorial::OnInstructionButtonPressed() {
  if (mCanCloseInstructionPopup && mInstructionPopup) mInstructionPopup->ClosePopup();
}

void UITachoTutorial::EndTutorial() {
  if (!mActive) return;
  mActive = false;
  if (mTutorialCoroutine) mTutorialCoroutine->Stop();
  if (mInstructionPopup && !mInstructionPopup->IsClosing()) mInstructionPopup->ClosePopup();
  Tween::KillAll(m_Background);
  Tween::Fade(m_Background, 0, .25f)->SetEase(Ease::InQuad)->SetUnscaled();
  FadeAll(mDarkened, 1);
  KovraEngine::TachoGameRaceIntro::TutorialRunning = false;
}

}  // namespace UI
