#include "ui/hud/gauges/UITacho.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/ITachoDataProvider.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/hud/UIThumbprint.h"
#include "ui/hud/gauges/UITachoResultAnimation.h"

using namespace engine;

namespace UI {

REGISTER(UITacho);

void UITacho::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_DialContainer);
  OPTIONAL(m_PedalGraphic);
  OPTIONAL(m_ResultAnimation);
  FIELD(m_Needle);
  FIELD(m_NeedleEaseFactor);
  FIELD(m_NumberTransforms);
  FIELD(m_ZoneContainer);
  FIELD(m_PrimaryHighlightContainer);
  FIELD(m_PrimaryHighlight);
  FIELD(m_PrimaryZoneGraphic);
  FIELD(m_SecondaryZoneLeftGraphic);
  FIELD(m_SecondaryZoneRightGraphic);
  OPTIONAL(m_ThumbControl);
  FIELD(m_AngleOffset);
  FIELD(m_AngleRange);
}

void UITacho::AtCreation() {
  mStarted = UIScreenManager::IsInstantiated();
  if (!mStarted) {  // without the game's UI nothing else activates the dial, so it has to listen while inactive
    GameEvents::EngineHUDEventTriggered.Add<&UITacho::OnHUDEventReceived>(this);
    object->SetActive(false);
  }
  GameEvents::EngineStateChanged.Add<&UITacho::OnEngineStateChanged>(this);
  ResetView();
}

void UITacho::AtEnable() {
  GameEvents::EngineHUDEventTriggered.Remove<&UITacho::OnHUDEventReceived>(this);
  GameEvents::EngineHUDEventTriggered.Add<&UITacho::OnHUDEventReceived>(this);
}

void UITacho::AtDisable() {
  if (mStarted) {
    mStarted = false;
    Unbind();
    if (UIScreenManager::IsInstantiated()) GameEvents::EngineHUDEventTriggered.Remove<&UITacho::OnHUDEventReceived>(this);
  }
  CloseFingerPopup();
  HideResult();
  if (m_PedalGraphic) Tween::KillAll(m_PedalGraphic);
}

void UITacho::OnBinding(Provider) {
  mStarted = true;
  mIsPressed = false;
  UpdateZones();
  ResetView();
}

void UITacho::ResetView() {
  HideResult();
  m_DialContainer->object->SetActive(true);
  if (m_PedalGraphic) {
    Tween::KillAll(m_PedalGraphic);
    m_PedalGraphic->SetLocalScale(1);
    m_PedalGraphic->object->SetActive(true);
  }
  if (m_ThumbControl) m_ThumbControl->object->SetActive(false);
  m_PrimaryHighlight->SetColor({1, 1, 1, 0});
  SetValue(0);
  UpdateNeedle(Transition::Instant);
}

// ---- events of the race intro

void UITacho::OnHUDEventReceived(const EngineHUDEvent& event) {
  using enum HUD_EVENT_TYPE;
  switch (event.eventType) {
    case raceStartCountdownEnd: OnTachoGameEnded(); break;
    case raceTachoStart: OnTachoGameStart(std::any_cast<Provider>(event.eventObject)); break;
    case raceTachoUpdate: SetValue(event.eventParam); break;
    case raceTachoInput: OnTachoInput(event.eventParam); break;
    case raceTachoResult: ShowResult(TachoResult(int(event.eventParam))); break;
    case raceTachoTutorialEnd:
      SetValue(event.eventParam);
      UpdateNeedle(Transition::Instant);
      break;
    case raceTachoHideThumbIndicator: HideThumbIndicator(); break;
    case raceTachoShowThumbIndicator: ShowThumbIndicator(); break;
    case raceTachoShowThumbTutorial: ShowThumbTutorial(); break;
    default: break;
  }
}

void UITacho::OnEngineStateChanged(const EngineStateEvent& event) {
  if (event.newState == ENGINESTATE::paused || event.newState == ENGINESTATE::suspended) HideResult();
}

void UITacho::OnTachoGameStart(Provider provider) {
  mStarted = true;
  Bind(provider);
  object->SetActive(true);
  ShowThumbIndicator();
}

void UITacho::OnTachoGameEnded() {
  CloseFingerPopup();
  m_DialContainer->object->SetActive(false);
  if (m_ThumbControl && m_ThumbControl->object->IsActive()) m_ThumbControl->Hide();
  if (m_PedalGraphic) m_PedalGraphic->object->SetActive(false);
}

void UITacho::OnTachoInput(float inputState) {
  mIsPressed = inputState > 0;
  HideThumbIndicator();
  SetInputState(mIsPressed);
}

void UITacho::SetInputState(bool pressed) {
  if (!m_PedalGraphic) return;
  Tween::KillAll(m_PedalGraphic);
  Tween::Scale(m_PedalGraphic, pressed ? .9f : 1, pressed ? .05f : .2f);
}

void UITacho::HideResult() {
  if (m_ResultAnimation) m_ResultAnimation->object->SetActive(false);
}

void UITacho::ShowResult(TachoResult result) {
  if (result == TachoResult::None || !m_ResultAnimation) return;
  const ENGINESTATE state = GameEngine::IsInstantiated() ? GameEngine::Instance()->EngineState() : ENGINESTATE::running;
  if (state == ENGINESTATE::paused || state == ENGINESTATE::suspended) return;
  m_ResultAnimation->object->SetActive(true);
  m_ResultAnimation->Play(result);
}

// ---- thumb indicator

void UITacho::ShowThumbIndicator() {
  if (!m_ThumbControl || m_ThumbControl->object->IsSwitchedOn()) return;
  m_ThumbControl->object->SetActive(true);
  m_ThumbControl->Initialize();
  m_ThumbControl->Show();
  m_ThumbControl->StartPulse();
}

void UITacho::HideThumbIndicator() {
  if (m_ThumbControl) m_ThumbControl->object->SetActive(false);
  CloseFingerPopup();
}

void UITacho::ShowThumbTutorial() {
  if (!m_ThumbControl || mIsPressed) return;  // a player who is pressing needs no tutorial
  ShowThumbIndicator();
  m_ThumbControl->StopPulse();
  mThumbTutorialPopup = Popups::ConversationPopup::ShowFingerPopup(&m_ThumbControl->ThumbImage()->rect, {.darkenBG = false});
}

void UITacho::CloseFingerPopup() {  // even if the popup is still opening
  if (!mThumbTutorialPopup) return;
  mThumbTutorialPopup = nullptr;
  Popups::ConversationPopup::CloseFingerPopup();
}

// ---- zones and needle

// Each zone is an arc. The left red one ends where the green one begins, the right one begins where that ends.
void UITacho::UpdateZones() {
  if (!HasBoundData()) return;
  const float greenStart = Data()->TachoGreenStart();
  const float greenSize = Data()->TachoGreenSize();
  const float dialFraction = m_AngleRange / 360;
  const float greenFill = std::min(greenSize, 1 - greenStart) * dialFraction;
  const float leftFill = std::min(Data()->TachoRedLeftSize(), greenStart) * dialFraction;
  const float rightFill = std::min(Data()->TachoRedRightSize(), 1 - (greenStart + greenSize)) * dialFraction;
  constexpr float gap = .075f;  // degrees between two colours
  m_PrimaryZoneGraphic->rect.SetAngle(0);
  m_PrimaryZoneGraphic->SetFillAmount(greenFill);
  m_PrimaryHighlightContainer->SetAngle(-360 * greenFill / 2);
  m_SecondaryZoneLeftGraphic->SetFillAmount(leftFill);
  m_SecondaryZoneLeftGraphic->rect.SetAngle(360 * leftFill - gap);
  m_SecondaryZoneRightGraphic->SetFillAmount(rightFill);
  m_SecondaryZoneRightGraphic->rect.SetAngle(-360 * greenFill + gap);
  m_ZoneContainer->SetAngle(m_AngleOffset - greenStart * m_AngleRange);
}

void UITacho::UpdateNeedle(Transition transition) {
  // Has a generator of its own: visual effects mustn't influence the game's random numbers.
  static RandomGenerator generator;
  const float trembling = generator.Range(-.005f, .005f);
  const Quaternion target = Euler(0, 0, GetNeedleAngleForInputValue(mInputValue + trembling));
  // The needle shows the engine's speed without a delay, but eases in where it would stop hard: at the ends of the dial.
  const bool isBetweenEnds = mInputValue > .01f && mInputValue < .999f;
  const bool isEased = transition == Transition::Animated && !isBetweenEnds;
  const float blend = Clamp01(Clock::delta * m_NeedleEaseFactor);
  m_Needle->SetLocalRotation(isEased ? Slerp(m_Needle->LocalRotation(), target, blend) : target);

  if (!HasBoundData()) return;
  const float greenStart = Data()->TachoGreenStart();
  const bool isGreen = mInputValue > greenStart && mInputValue < greenStart + Data()->TachoGreenSize();
  m_PrimaryHighlight->SetAlpha(Lerp(m_PrimaryHighlight->Alpha(), isGreen ? 1.f : 0.f, Clock::realDelta * 20));
}

}  // namespace UI
