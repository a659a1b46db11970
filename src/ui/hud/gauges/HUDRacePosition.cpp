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
  if (mScoreTarget) {
    mScoreTarget->SetLabelCopy(UICopy::Game_Screen_Position()->copy());
    mScoreTarget->ValueProvider = nullptr;
    mScoreTarget->ValueStringProvider = [this](int position) { return mStrings.Get(position); };
    mScoreTarget->UpdateValue(mCurrentValue, Redraw::Always);
  }
  GameEvents::EngineHUDEventTriggered.Remove<&HUDRacePosition::OnHudEvent>(this);
  GameEvents::EngineHUDEventTriggered.Add<&HUDRacePosition::OnHudEvent>(this);
  mInitialized = true;
  mLastUpdateCheck = -INFINITY;
  UpdateImmediately();
}

void HUDRacePosition::FollowRankList(Ref<HUDRankList> list) { mRankList = list; }

void HUDRacePosition::UpdateImmediately() {
  if (!mInitialized || !GameEngine::IsInstantiated()) return;
  GameEngine::Instance()->CarManager()->GetPlayerRacePosition(mCurrentValue.Score, mCurrentValue.Target);
  mForceUpdateNextInterval = false;
  UpdateScoreValue();
}

void HUDRacePosition::OnHudEvent(const EngineHUDEvent& event) {
  if (event.eventType != HUD_EVENT_TYPE::racePositionsUpdate) return;
  const auto [position, totalRacers] = std::any_cast<std::array<int, 2>>(event.eventObject);
  OnRacePositionChanged(position, totalRacers);
}

void HUDRacePosition::OnRacePositionChanged(int position, int totalRacers) {
  mCurrentValue = {position, totalRacers};
  mForceUpdateNextInterval = Clock::realTime - mLastUpdateCheck < m_MinUpdateInterval;
  if (!mForceUpdateNextInterval) UpdateScoreValue();
}

void HUDRacePosition::EachFrame() {
  if (!mInitialized) return;
  if (mRankList && mRankList->PlayerPosition()) UpdateScoreValue();  // the list has an interval of its own
  if (Clock::realTime - mLastUpdateCheck < m_MinUpdateInterval) return;
  mLastUpdateCheck = Clock::realTime;
  if (!mForceUpdateNextInterval) return;
  mForceUpdateNextInterval = false;
  UpdateScoreValue();
}

void HUDRacePosition::UpdateScoreValue() {
  ScoreTarget value = mCurrentValue;
  const std::optional<int> listedPosition = mRankList ? mRankList->PlayerPosition() : std::nullopt;
  if (listedPosition) value.Score = *listedPosition;
  if (!mScoreTarget || mScoreTarget->Value() == value) return;
  const int previousPosition = mScoreTarget->Value().Score;
  mScoreTarget->UpdateValue(value, Redraw::Always);
  if (value.Score < previousPosition) mScoreTarget->Punch(1.2f);
}

}  // namespace UI
