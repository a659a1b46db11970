/*
 * Counts takedowns, airtime and destruction points against what the race requires. The takedown
 * counter gives its display a function to poll, whereas the other two share a base class that
 * receives HUD events, picks out its own and passes the new value to Show. Initialize connects a
 * counter to its display and to its events, and a further call prepares it for the next race.
 */
#include "ui/hud/gauges/HUDGoalCounters.h"
#include "engine/core/Register.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/hud/gauges/HUDEffects.h"

using namespace engine;

namespace UI {

REGISTER(HUDTakedownCounter);
REGISTER(HUDAirtimeCounter);
REGISTER(HUDDestructionCounter);

static constexpr float punchScale = 1.2f;

// ---- takedowns

ScoreTarget HUDTakedownCounter::GetTakedownsData() { return {LevelGoalCheck::NumTakedowns(), LevelGoalCheck::RequiredTakedowns()}; }

void HUDTakedownCounter::Initialize() {
  mScoreTarget = object->Get<HUDScoreTarget>();
  mScoreTarget->SetLabelCopy(UICopy::Game_Screen_Takedown()->copy());
  mScoreTarget->ValueStringProvider = [this](int count) { return mStrings.Get(count); };
  mScoreTarget->ValueProvider = &GetTakedownsData;
  // Has to follow the two providers, which supply the number and its text.
  mScoreTarget->UpdateImmediately();
  // Initialize is called for each race, but must add the listener only once.
  mScoreTarget->ValueChanged.Remove<&HUDTakedownCounter::OnValueChanged>(this);
  mScoreTarget->ValueChanged.Add<&HUDTakedownCounter::OnValueChanged>(this);
}

// A change to 0 brings no punch, since only a count above 0 can come from a takedown.
void HUDTakedownCounter::OnValueChanged() {
  if (mScoreTarget->Value().Score > 0) mScoreTarget->Punch(punchScale);
}

// ---- airtime and destruction

void HUDGoalCounter::Initialize() {
  mTargetReached = false;
  // Show compares with this value, so a first report of 0 with the same target changes nothing.
  mCurrentValue = {0, Required()};
  mScoreTarget = object->Get<HUDScoreTarget>();
  mScoreTarget->ValueStringProvider = [this](int value) { return FormatValue(value); };
  // Nothing to poll: Show pushes each new value to the display.
  mScoreTarget->ValueProvider = nullptr;
  mScoreTarget->SetLabelCopy(MeasuredStat()->copy());
  mScoreTarget->SetValue(mCurrentValue);
  // The counter also listens to events while the HUD is hidden, since some values are sent only once. Initialize is called for each
  // race, but must add the listener only once.
  GameEvents::EngineHUDEventTriggered.Remove<&HUDGoalCounter::OnHudEvent>(this);
  GameEvents::EngineHUDEventTriggered.Add<&HUDGoalCounter::OnHudEvent>(this);
}

// The effect plays once until Initialize resets mTargetReached. With a target of 500, a step from
// 480 to 520 plays it, while 560 only changes the number.
void HUDGoalCounter::Show(ScoreTarget value) {
  if (value == mCurrentValue) return;
  mCurrentValue = value;
  mScoreTarget->SetValue(value);
  if (mTargetReached || value.Score < value.Target) return;
  mTargetReached = true;
  mScoreTarget->Punch(punchScale);
  constexpr Color white{1, 1, 1, 1};
  HUDEffects::PulseHeader(*object, white);
}

Row<DStatsTracking> HUDAirtimeCounter::MeasuredStat() const { return Data_Gameplay::StatsTracking().AirTime(); }
// Rounded like the measured time, so equal seconds give equal integers and count as reached.
int HUDAirtimeCounter::Required() const { return Hundredths(GameEngine::currentRace->requiredAirTime); }

std::string HUDAirtimeCounter::FormatValue(int value) const {
  // 1234 hundredths are formatted as 12.34.
  return StringHelpers::FormatValueCommas(value * .01, 2) + "<sub>s<sub>";  // the unit is a subscript
}

void HUDAirtimeCounter::OnHudEvent(const EngineHUDEvent& event) {
  // The type has to be checked before the cast, which throws if the event carries another type of
  // object.
  if (event.eventType != HUD_EVENT_TYPE::statsUpdate) return;
  const auto updatedStat = std::any_cast<Row<DStatsTracking>>(event.eventObject);
  // Updates of other statistics arrive here too and are skipped.
  if (updatedStat == MeasuredStat()) Show({Hundredths(event.eventParam), Required()});
}

Row<DStatsTracking> HUDDestructionCounter::MeasuredStat() const { return Data_Gameplay::StatsTracking().Destruction(); }
int HUDDestructionCounter::Required() const { return GameEngine::currentRace->destructionTarget; }

void HUDDestructionCounter::OnHudEvent(const EngineHUDEvent& event) {
  if (event.eventType != HUD_EVENT_TYPE::destruction) return;
  // The event brings its own target; Required only supplies the one shown at the start.
  const auto [points, target] = std::any_cast<std::array<int, 2>>(event.eventObject);
  Show({points, target});
}

}  // namespace UI
