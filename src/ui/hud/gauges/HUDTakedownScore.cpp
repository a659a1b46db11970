/*
 * Shows the race's takedown count and endless score, which it reads from LevelGoalCheck, and plays
 * effects when they grow. Until Initialize has run, the updates return without touching the
 * labels. TriggerScoreUpdate starts a count-up from the previous score, and the end of that
 * count-up updates the number of takedowns. ForceUpdate writes both values directly, for a new
 * race or a widget that has just been enabled.
 */
#include "ui/hud/gauges/HUDTakedownScore.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/hud/gauges/HUDEffects.h"

using namespace engine;

namespace UI {

REGISTER(HUDTakedownScore);

// score: has a fraction while it counts up.
static std::string ScoreText(float score) { return StringHelpers::FormatValueCommas(std::floor(score)); }
static int CurrentScore() { return int(LevelGoalCheck::EndlessTakedownScore); }

void HUDTakedownScore::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_CountContainer);
  FIELD(m_ScoreContainer);
  FIELD(m_CountText);
  FIELD(m_ScoreText);
  FIELD(m_PositivePulseColor);
  FIELD(m_TextPunchScale);
}

void HUDTakedownScore::AtCreation() {
  mScoreCountAnimator.SetFormatter(&ScoreText);
  mScoreCountAnimator.SetSetter([this](const std::string& text) { m_ScoreText->SetText(text); });
  mScoreCountAnimator.SetOnUpdate([this] { PunchScore(); });
  // First the score counts up, then the takedowns.
  mScoreCountAnimator.SetOnComplete([this] { UpdateCount(LevelGoalCheck::NumTakedowns()); });
}

void HUDTakedownScore::Initialize() {
  mInitialized = true;
  ForceUpdate();
}

void HUDTakedownScore::AtEnable() {
  GameEvents::EngineStateChanged.Add<&HUDTakedownScore::OnGameStateChanged>(this);
  // Catches up on what changed while the widget was disabled and didn't listen.
  ForceUpdate();
}

void HUDTakedownScore::AtDisable() { GameEvents::EngineStateChanged.Remove<&HUDTakedownScore::OnGameStateChanged>(this); }

void HUDTakedownScore::ForceUpdate() {
  if (!mInitialized) return;
  // Always rewrites the label even if the count is equal, as with 0 in the first race, and skips
  // the punch and pulse.
  UpdateCount(LevelGoalCheck::NumTakedowns(), Redraw::Always);
  ShowScore(CurrentScore());
}

// ---- number of takedowns

void HUDTakedownScore::UpdateCount(int count, Redraw redraw) {
  count = std::max(count, 0);
  if (!mInitialized || (redraw == Redraw::IfChanged && count == mCurrentCount)) return;
  // With 3 on display, a count of 5 changes the text and plays the effects, while a count of 2
  // changes only the text.
  const int previousCount = std::exchange(mCurrentCount, count);
  m_CountText->SetText(mStringsCount.Get(count));
  if (redraw == Redraw::Always || count <= previousCount) return;
  PunchCount();
  PulseContainerSegment(m_PositivePulseColor);
}

// ---- score

void HUDTakedownScore::ShowScore(int score) {
  mCurrentScore = std::max(score, 0);
  // A count-up that kept running would overwrite the text set below.
  mScoreCountAnimator.Stop(NumberCountAnimator::StopAt::CurrentValue);
  m_ScoreText->SetText(ScoreText(float(mCurrentScore)));
}

void HUDTakedownScore::UpdateScore(int score) {
  if (!mInitialized || score == mCurrentScore) return;
  if (score < mCurrentScore) return ForceUpdate();  // a lower score belongs to a new race, so it isn't animated
  const int previousScore = std::exchange(mCurrentScore, score);
  // mCurrentScore is the target, not the number on display. If 1800 arrives while 1000 counts up
  // to 1500, the new count-up starts at 1500.
  mScoreCountAnimator.FromTo(float(previousScore), float(score));
  PulseContainerSegment(m_PositivePulseColor);
}

void HUDTakedownScore::TriggerScoreUpdate() { UpdateScore(CurrentScore()); }

// ---- effects

void HUDTakedownScore::PunchCount() { HUDEffects::PunchIfIdle(mPunchCountTween, m_CountContainer, m_TextPunchScale); }
void HUDTakedownScore::PunchScore() { HUDEffects::PunchIfIdle(mPunchScoreTween, m_ScoreContainer, m_TextPunchScale); }
void HUDTakedownScore::PulseContainerSegment(Color color) { HUDEffects::PulseHeader(*object, color); }

// ---- not used by the game yet

void HUDTakedownScore::EachFrame() {
  if (!mAutoUpdate) return;
  // In this mode the count doesn't wait for the score's count-up.
  UpdateCount(LevelGoalCheck::NumTakedowns());
  UpdateScore(CurrentScore());
}

}  // namespace UI
