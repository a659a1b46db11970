/*
 * Runs a rival's race on the road's own clock, so that leads are seconds and not metres. In begins
 * the race by itself once the engines are enabled, and returns 0 until the road is foreseen.
 * Drive, called once per frame, adds the pace to the driven time and compares it with the
 * player's, which gives the earned lead. Late builds the wanted lead from that and from the
 * temper's course, and subtracts the actual one.
 */
#include "game/race/opponents/RivalPace.h"
#include "core/RandomNorv.h"
#include "game/data/missions/DMissionArc.h"
#include "game/data/versus/DVersusLeague.h"
#include "game/race/modes/DMission.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/DriverForm.h"
#include "game/race/opponents/RivalTuning.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Lerp, engine::Ref;

namespace KovraEngine {

static constexpr RaceRivalPace tuning;

// How far on this race is: from 0 in the first league to 1 in the last. Stories begin in the middle, and all else stays there
static float Stage(const DRace& race) {
  constexpr float last = 9;  // of the leagues, from 0
  if (const Row<DVersusLeague> league = DVersusLeague::GetLeagueByTrackID(race.id))
    return engine::Clamp01(float(league->GetIndexOfLeague()) / last);
  const auto* mission = dynamic_cast<const DMission*>(race.gameMode.Get());
  if (!mission || !mission->missionArc) return .5f;
  const auto& chapters = mission->missionArc->chapters;
  // Of 4 chapters, the third gives .5 + .5 * 2 / 4 = .75. A chapter that isn't in the list gives
  // 1.
  return .5f + .5f * float(std::ranges::find(chapters, mission->missionArcChapter) - chapters.begin()) / float(chapters.size());
}

void RivalPace::Begin(const DriftCar& car, const RivalTemper& temper) {
  const DriftCar& player = *GameEngine::PlayerCar();
  // Walks back to the start of the track. On a loop, the progress jumps up there, which ends the
  // walk.
  Ref<AISteeringNode> start = player.Navigator() ? player.Navigator()->NearestNode() : nullptr;
  while (start && start->prevNode && start->prevNode->trackProgressValue < start->trackProgressValue) start = start->prevNode;
  _road.Foresee(start, player.Handling()->TopSpeedBase(), engine::Magnitude(player.Handling()->velocity()));
  if (!_road.IsForeseen()) return;
  _playerBegan = _road.TimeTo(player.TrackProgressVal());
  _began = Timers::GameTime();
  _driven = -tuning.company.setsOut;

  const auto& its = tuning.strength;
  const float easier = its.lessForBeginners * Beginner(player.PI());
  // This is taken off the pace, so a larger value makes a slower rival.
  _less = its.less + easier - its.perParity * car.AIParityValue - its.perStage * (Stage(*GameEngine::currentRace) - .5f);
  _pace = Lerp(its.typical, DriverForm::Usual(), its.byForm) - _less;
  _isPlayerNew = !DriverForm::IsKnown();
  // Only the address is kept, so the temper must outlive this object; those from RivalTemper::Of
  // are static.
  _temper = &temper;
  _likes = Lerp(.7f, 1.3f, RandomNorv::Value());
}

float RivalPace::In(const DriftCar& car, const RivalTemper& temper, float hurry) {
  if (!_road.IsForeseen() && GameEngine::Instance()->IsCarEngineEnabled()) Begin(car, temper);  // they may set out at speed
  if (!_road.IsForeseen()) return 0;
  const bool follows = _isPlayerNew && Raced() > tuning.strength.knowsAfter;
  // With a pace of .8 and .05 less, a player at .95 raises it to .9, while one at .7 leaves it at
  // .8.
  return (follows ? std::max(_pace, OfPlayer() - _less) : _pace) * (1 + hurry);
}

float RivalPace::Late(const DriftCar& car) const {
  const float lead = _road.TimeTo(car.TrackProgressVal()) - _road.TimeTo(GameEngine::PlayerCar()->TrackProgressVal());
  return LeadWanted(car.TrackProgressP()) - lead;
}

// What he has earned so far, and what this race has for him.
float RivalPace::LeadWanted(float progress) const {
  const auto& [comes, goes, gains, upTo, perResult] = tuning.lastAttack;
  // With 3 s earned and 2 made good, 1 counts while settles is 0, and all 3 once it is 1.
  float sum = _earned - _madeGood * (1 - tuning.company.settles.At(progress)) + OnCourse(progress);
  const float nearest = upTo + perResult * _earned;
  if (sum < nearest) sum = std::min(sum + gains * (comes.At(progress) - goes.At(progress)), nearest);
  // Keeps him at least "beside" seconds from the player, on whichever side he is.
  return std::copysign(std::max(std::abs(sum), tuning.company.beside), sum);
}

void RivalPace::Drive(float pace) {
  const auto& its = tuning.company;
  const DriftCar& player = *GameEngine::PlayerCar();
  _driven += pace * Timers::GameDT();
  const float lead = _driven - (_road.TimeTo(player.TrackProgressVal()) - _playerBegan);
  // Leaves counts * asinh(lead / counts) as earned: small leads stay nearly whole, large ones
  // shrink. With counts at 2, a lead of 20 s leaves 6. Later the forgiven part is frozen, so
  // further gains count in full.
  if (player.TrackProgressP() < its.forgivesUntil) _forgiven = lead - its.counts * std::asinh(lead / its.counts);
  _earned = lead - _forgiven;
  _madeGood += (_earned - _madeGood) * std::min(Timers::GameDT() / its.makesGood, 1.f);
}

float RivalPace::OnCourse(float progress) const {
  if (!_temper) return 0;
  const auto& course = _temper->course;
  const float at = engine::Clamp01(progress) * float(course.size() - 1);
  // Stops at the last pair, so that a progress of 1 reads course[9] and course[10] and not beyond.
  const size_t from = std::min(size_t(at), course.size() - 2);
  return _likes * Lerp(course[from], course[from + 1], at - float(from));
}

// Also while it lies wrecked, or he would seem to have driven faster.
float RivalPace::Raced() const { return Timers::GameTime() - _began; }

float RivalPace::OfPlayer() const {
  // An average since the start: 57 s of road in 60 s give .95.
  return _road.IsForeseen() ? (_road.TimeTo(GameEngine::PlayerCar()->TrackProgressVal()) - _playerBegan) / Raced() : 0;
}

}  // namespace KovraEngine
