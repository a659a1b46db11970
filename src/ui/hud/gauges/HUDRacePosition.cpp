/*
 * Keeps the player's position and the number of cars up to date in a HUDScoreTarget.
 * UpdateImmediately reads both from the car manager, while the race's HUD event only stores them
 * in mCurrentValue, from where EachFrame passes them on. Both ways end in UpdateScoreValue, which
 * lets a rank list override the position and skips a value that is already shown. Initialize has
 * to run first, since it fetches the HUDScoreTarget; until then, mInitialized holds back the
 * updates.
 */
#include "ui/hud/gauges/HUDRacePosition.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "ui/hud/gauges/HUDRankList.h"

using namespace engine;

namespace UI {

REGISTER(HUDRacePosition);

void HUDRacePosition::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_MinUpdateInterval);
}

void HUDRacePosition::Initialize() {
  mScoreTarget = object->Get<HUDScoreTarget>();
  mScoreTarget->SetLabelCopy(UICopy::Game_Screen_Position()->copy());
  // Without a provider the HUDScoreTarget doesn't poll, so it keeps what this class sets.
  mScoreTarget->ValueProvider = nullptr;
  mScoreTarget->ValueStringProvider = [this](int position) { return mStrings.Get(position); };
  mScoreTarget->UpdateValue(mCurrentValue, Redraw::Always);
  mInitialized = true;
  mLastUpdateCheck = -INFINITY;  // the first position that the race reports is shown without waiting for the next interval
  UpdateImmediately();
}

void HUDRacePosition::AtEnable() {
  GameEvents::EngineHUDEventTriggered.Add<&HUDRacePosition::OnHudEvent>(this);
  UpdateImmediately();
}

void HUDRacePosition::AtDisable() { GameEvents::EngineHUDEventTriggered.Remove<&HUDRacePosition::OnHudEvent>(this); }

void HUDRacePosition::FollowRankList(Ref<HUDRankList> list) { mRankList = list; }

void HUDRacePosition::UpdateImmediately() {
  if (!mInitialized || !GameEngine::IsInstantiated()) return;
  GameEngine::Instance()->CarManager()->GetPlayerRacePosition(mCurrentValue.Score, mCurrentValue.Target);
  UpdateScoreValue();
}

void HUDRacePosition::OnHudEvent(const EngineHUDEvent& event) {
  if (event.eventType != HUD_EVENT_TYPE::racePositionsUpdate) return;
  // any_cast throws if the event carries another type: the sender has to pass exactly a
  // std::array<int, 2>, with the position first.
  const auto [position, totalRacers] = std::any_cast<std::array<int, 2>>(event.eventObject);
  OnRacePositionChanged(position, totalRacers);
}

// Only stores the position: EachFrame shows it.
void HUDRacePosition::OnRacePositionChanged(int position, int totalRacers) { mCurrentValue = {position, totalRacers}; }

void HUDRacePosition::EachFrame() {
  if (!mInitialized) return;
  // Without a rank list, a change from 3 to 2 and back to 3 within one interval of .25 s never
  // reaches the display.
  const bool isIntervalOver = Clock::realTime - mLastUpdateCheck >= m_MinUpdateInterval;
  if (isIntervalOver) mLastUpdateCheck = Clock::realTime;
  const bool followsRankList = mRankList && mRankList->PlayerPosition();  // the rank list limits by itself how often it changes
  if (isIntervalOver || followsRankList) UpdateScoreValue();
}

void HUDRacePosition::UpdateScoreValue() {
  ScoreTarget value = mCurrentValue;
  const std::optional<int> listedPosition = mRankList ? mRankList->PlayerPosition() : std::nullopt;
  if (listedPosition) value.Score = *listedPosition;
  if (mScoreTarget->Value() == value) return;
  // Has to be read before UpdateValue overwrites it. A change from 4 to 3 punches, one from 3 to 4
  // doesn't. Nor does the first position after the initial 0, as no position is lower.
  const int previousPosition = mScoreTarget->Value().Score;
  mScoreTarget->UpdateValue(value, Redraw::Always);
  const bool isPositionGained = value.Score < previousPosition;
  if (isPositionGained) mScoreTarget->Punch(1.2f);
}

}  // namespace UI
