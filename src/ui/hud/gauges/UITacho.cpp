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

// In the game, the HUD module binds and activates the dial for each launch, so the dial only listens while it is active. Without a
// HUD module, as in some tests, the dial has to receive the launch event itself, and so always listens.
static bool HasHudModule() { return UIScreenManager::IsInstantiated(); }

void UITacho::AtCreation() {
  if (!HasHudModule()) {
    GameEvents::EngineHUDEventTriggered.Add<&UITacho::OnHUDEventReceived>(this);
    object->SetActive(false);
  }
  GameEvents::EngineStateChanged.Add<&UITacho::OnEngineStateChanged>(this);
  ResetView();
}

void UITacho::AtEnable() {
  if (HasHudModule()) GameEvents::EngineHUDEventTriggered.Add<&UITacho::OnHUDEventReceived>(this);
}

void UITacho::AtDisable() {
  Unbind();
  if (HasHudModule()) GameEvents::EngineHUDEventTriggered.Remove<&UITacho::OnHUDEventReceived>(this);
  CloseFingerPopup();
  HideResult();
  if (m_PedalGraphic) Tween::KillAll(m_PedalGraphic);
}

void UITacho::OnBinding(Provider) {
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

static bool IsStopped(ENGINESTATE state) { return state == ENGINESTATE::paused || state == ENGINESTATE::suspended; }

void UITacho::OnEngineStateChanged(const EngineStateEvent& event) {
  if (IsStopped(event.newState)) HideResult();
}

void UITacho::OnTachoGameStart(Provider provider) {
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
  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault(); race && IsStopped(race->EngineState())) return;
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
  if (!m_ThumbControl || mIsPressed) return;  // no tutorial is needed while the player is pressing
  ShowThumbIndicator();
  m_ThumbControl->StopPulse();
  mThumbTutorialPopup = Popups::ConversationPopup::ShowFingerPopup(&m_ThumbControl->ThumbImage()->rect, {.darkenBG = false});
}

// Also closes a popup that is still opening.
void UITacho::CloseFingerPopup() {
  if (!mThumbTutorialPopup) return;
  mThumbTutorialPopup = nullptr;
  Popups::ConversationPopup::CloseFingerPopup();
}

// ---- zones and needle

// Updates the arcs of the zones on the dial: the green one, and a red one on each side of it.
void UITacho::UpdateZones() {
  if (!HasBoundData()) return;
  const float greenStart = Data()->TachoGreenStart();
  const float greenSize = Data()->TachoGreenSize();
  const float greenEnd = greenStart + greenSize;

  // Degrees. No zone exceeds the dial.
  const float greenArc = m_AngleRange * std::min(greenSize, 1 - greenStart);
  const float leftArc = m_AngleRange * std::min(Data()->TachoRedLeftSize(), greenStart);
  const float rightArc = m_AngleRange * std::min(Data()->TachoRedRightSize(), 1 - greenEnd);
  constexpr float gap = .075f;  // degrees between two coloured zones

  m_PrimaryZoneGraphic->rect.SetAngle(0);
  m_PrimaryZoneGraphic->SetFillAmount(greenArc / 360);
  m_PrimaryHighlightContainer->SetAngle(-greenArc / 2);
  m_SecondaryZoneLeftGraphic->SetFillAmount(leftArc / 360);
  m_SecondaryZoneLeftGraphic->rect.SetAngle(leftArc - gap);
  m_SecondaryZoneRightGraphic->SetFillAmount(rightArc / 360);
  m_SecondaryZoneRightGraphic->rect.SetAngle(gap - greenArc);
  m_ZoneContainer->SetAngle(m_AngleOffset - greenStart * m_AngleRange);
}

void UITacho::UpdateNeedle(Transition transition) {
  // Has a generator of its own: visual effects mustn't influence the game's random numbers.
  static RandomGenerator generator;
  const float trembling = generator.Range(-.005f, .005f);
  const Quaternion target = Euler(0, 0, GetNeedleAngleForInputValue(mInputValue + trembling));
  // The needle shows the engine's speed without a delay, but eases in where it would stop hard: at the ends of the dial.
  constexpr float lowerEnd = .01f;
  constexpr float upperEnd = .999f;
  const bool isBetweenEnds = mInputValue > lowerEnd && mInputValue < upperEnd;
  const bool isEased = transition == Transition::Animated && !isBetweenEnds;
  const float blend = Clamp01(Clock::delta * m_NeedleEaseFactor);
  m_Needle->SetLocalRotation(isEased ? Slerp(m_Needle->LocalRotation(), target, blend) : target);

  if (!HasBoundData()) return;
  const float greenStart = Data()->TachoGreenStart();
  const bool isGreen = mInputValue > greenStart && mInputValue < greenStart + Data()->TachoGreenSize();
  constexpr float highlightRate = 20;  // 1/s; the higher, the faster the green zone lights up
  m_PrimaryHighlight->SetAlpha(Lerp(m_PrimaryHighlight->Alpha(), isGreen ? 1.f : 0.f, Clock::realDelta * highlightRate));
}

}  // namespace UI
