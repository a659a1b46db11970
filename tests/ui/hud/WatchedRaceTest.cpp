// The computer drives races with all gauges visible; ten times a second, the displayed values are compared with the race's own.
#include "engine/interface/Graphics.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/CarManager.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/race/track/DistanceCheckPoint.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/SheetRace.h"
#include "tests/ui/hud/GameHud.h"

using namespace engine;
using namespace world;
using namespace UI;
using KovraEngine::DriftCar;

namespace {

// Runs a race from the sheets with its HUD and checks that the gauges follow the race. A test
// describes each gauge as a pair of functions, one reading the screen and one reading the race,
// and passes them to Watch. Watch adds the speed and the boost, steps the race frame by frame,
// records the true values in each frame, and compares at intervals, together with the map. The
// functions read the race through sheetRace, which StartRace fills, so they may be built earlier
// but not called earlier.
struct WatchedRace : GameHud {
  static constexpr int framesPerSecond = 60;

  // A displayed value and the true one. The gauge may lag behind or count up, so each value between the lowest and the highest true
  // value within maxDelay counts as correct.
  struct Gauge {
    const char* name;
    std::function<float()> shownValue;
    std::function<float()> trueValue;
    // Widens the accepted range on both sides, in the unit of the gauge. 0 demands a value within
    // the range of the recent true ones.
    float tolerance = 0;
    float maxDelay = .1f;                 // s
    std::deque<float> recentValues = {};  // true values within maxDelay

    // Keeps the newest maxDelay * 60 values: 6 for the default of .1 s, 240 for 4 s. maxDelay has
    // to span at least one frame, since otherwise the queue would stay empty and Compare would
    // have no minimum.
    void Remember() {
      recentValues.push_back(trueValue());
      if (recentValues.size() > size_t(maxDelay * framesPerSecond)) recentValues.pop_front();
    }
    void Compare() const {
      // If the recent speeds run from 98 to 102 and the tolerance is 1, a display from 97 to 103
      // passes.
      const auto [lowest, highest] = std::ranges::minmax(recentValues);
      EXPECT_THAT(shownValue(), testing::AllOf(testing::Ge(lowest - tolerance), testing::Le(highest + tolerance))) << name;
    }
  };

  struct Options {
    const char* race;
    float seconds;  // duration of the test, which ends earlier if the race does
    std::vector<Gauge> gauges;
    // Runs before each frame is played, so what it does to the race already shows in the values
    // recorded after that frame.
    std::function<void()> eachFrame = [] {};
    // Runs after the gauges and the map have been compared, within the same trace of the time.
    std::function<void()> atComparison = [] {};
  };
  // Drives the race, and compares the gauges in the options and the gauges that all races have.
  void Watch(const Options& options) {
    // A failed ASSERT only leaves the function that contains it. This one also ends Watch, which
    // would otherwise go on without a running race.
    ASSERT_NO_FATAL_FAILURE(StartRace(options.race));
    // A copy, because the options are constant while the gauges collect values.
    std::vector<Gauge> gauges = options.gauges;
    gauges.push_back(Speed());
    gauges.push_back(Boost());
    constexpr int firstComparison = 60;    // frame by which the gauges have counted up to their first values
    constexpr int comparisonInterval = 6;  // frames
    // Ends the loop after the first comparison that fails, so that one wrong gauge isn't reported
    // again ten times a second.
    const auto isRunning = [&] { return sheetRace->race->EngineState() == ENGINESTATE::running && !HasFailure(); };
    for (int frame = 0; frame < int(options.seconds * framesPerSecond) && isRunning(); ++frame) {
      options.eachFrame();
      Frames(1, 1. / framesPerSecond);
      // Values are recorded from the first frame on, also in frames without a comparison, so that
      // the history has no gaps.
      for (Gauge& gauge : gauges) gauge.Remember();
      // Compares at frames 60, 66, 72 and so on, which is from one second on, every tenth of a
      // second.
      if (frame < firstComparison || frame % comparisonInterval) continue;
      SCOPED_TRACE("after " + std::to_string(float(frame) / framesPerSecond) + " s");
      for (const Gauge& gauge : gauges) gauge.Compare();
      ExpectMapMatches();
      options.atComparison();
    }
  }
  void StartRace(const char* name) {
    Screen::SetDeviceSize(1920, 1080);
    // The gauges are read as kilometres and compared with metres, so the test can't depend on the
    // stored unit.
    UserSettingsData::SetMetricUnits(true);
    sheetRace.emplace(SheetRace::Named(name));
    // Points into sheetRace, so the race must stay in place for as long as it is the current one.
    Storage::User().ProgressData().currentRace = Row<DRace>(&sheetRace->row);
    ASSERT_TRUE(sheetRace->StartAndWait());
    Begin(sheetRace->row);
    GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::sequenceEnded, .eventMessage = "introDone"});
  }

  // ---- gauges of all races
  Gauge Speed() {
    return {.name = "speed",
        .shownValue = ShownNumber("Speedo/ValueText"),
        .trueValue = [&] { return float(sheetRace->Player().Handling()->VisualSpeed()); },
        .tolerance = 1,
        .maxDelay = .2f};
  }
  Gauge Boost() {
    const auto shown = [&] { return Share("FillContainer/Fill", "FillContainer"); };
    const auto actual = [&] {
      // About .093, so an almost empty bar still shows 9 % of its width.
      constexpr float shortestFill = 52 / 560.f;  // share of the bar: m_MinFillWidth of its width in GameScreen.json
      const auto& handling = *sheetRace->Player().Handling();
      // The bar has two sources: the time left during a boost, and BoostP otherwise. The lower
      // limit applies to both; a value of .05 is expected as .093.
      return std::max(handling.IsBoosting() ? handling.BoostLeftTimer() : handling.BoostP(), shortestFill);
    };
    return {.name = "boost", .shownValue = shown, .trueValue = actual, .tolerance = .02f, .maxDelay = .2f};
  }

  // ---- for races with a countdown
  Gauge TimeLeft() {
    return {.name = "time left",
        .shownValue = ShownTime("TimerMajor"),
        .trueValue = [&] { return sheetRace->race->TimeLeft(); },
        .tolerance = .03f,
        .maxDelay = 1};
  }

  // ---- displayed values
  std::string Text(const char* label) { return Find(label)->Get<TextLabel>()->Text(); }
  // std::stof reads the number at the start and ignores what follows, such as a unit. It stops at
  // a comma too, so "1,250" would give 1, and it throws if there is no number. The label is kept
  // as a pointer, so pass a literal.
  std::function<float()> ShownNumber(const char* label) {
    return [this, label] { return std::stof(Text(label)); };
  }
  std::function<float()> ShownDistance(const char* kilometers, const char* hundredths) {  // m
    // The two texts are joined before they are read; if they form 1.25, the result is 1250 m.
    return [=, this] { return 1000 * std::stof(Text(kilometers) + Text(hundredths)); };
  }
  std::function<float()> ShownTime(const char* timer) {  // s
    return [=, this] {
      const auto part = [&](const char* name) { return std::stof(Find(timer)->FindDescendant(name)->Get<TextLabel>()->Text()); };
      // The colons at the ends of the labels are ignored by std::stof. 01:23:45 becomes 60 + 23 +
      // .45 = 83.45 s.
      return 60 * part("ValueMin") + part("ValueSec") + part("ValueCent") / 100;
    };
  }
  float Share(const char* part, const char* of) { return RectOf(*Find(part)).Width() / RectOf(*Find(of)).Width(); }

  // ---- the map. Positions are in units from the player.
  static constexpr float zoom = .9f;        // units per metre, as in TrackMap.json
  static constexpr float mapTolerance = 3;  // units
  // Drops the height and maps the world's x and z to the map's x and y, without turning them with
  // the car. A place 10 m further along z is at (0, 9).
  Vector2 OnMap(Vector3 place) {
    const Vector3 offset = place - PositionOf(sheetRace->Player());
    return Vector2(offset.x, offset.z) * zoom;
  }
  std::vector<Vector2> Marks(const char* name) {
    std::vector<Vector2> places;
    for (auto& child : Find("Middle")->Children())
      if (child->IsActive() && child->name.starts_with(name)) places.push_back(RectOf(*child).AnchoredPosition());
    return places;
  }
  void ExpectMapMatches() {
    ExpectCarsOnMap();
    ExpectFinishOnMap();
    const float yaw = sheetRace->Player().object->Transform()->EulerAngles().y;
    const float shownAngle = RectOf(*Find("Middle/playerImage")).Angle();
    // The car's yaw and the angle on the screen turn in opposite directions, hence the minus sign.
    // DeltaAngle takes care of full turns, so 359 and -1 degrees are equal.
    EXPECT_NEAR(DeltaAngle(shownAngle, -yaw), 0, 8) << "the player's arrow doesn't point ahead";
    constexpr float maxDistanceToRoad = 30;  // m, from the middle of the road
    EXPECT_LT(DistanceToRoadOnMap(), maxDistanceToRoad * zoom) << "the player isn't on the road";
  }
  void ExpectCarsOnMap() {
    const auto marks = Marks("otherCarImage");
    size_t cars = 0;
    for (const Ref<DriftCar>& car : sheetRace->race->CarManager()->GetAllCarsNonAlloc()) {
      // The list can have empty places. The player has an arrow instead of such a marker, and cars
      // that were taken down must have none.
      if (!car || car->IsPlayer || car->DidGetTakenDown) continue;
      ++cars;
      const Vector2 place = OnMap(PositionOf(*car));
      EXPECT_TRUE(std::ranges::any_of(marks, [&](Vector2 mark) { return Distance(mark, place) < mapTolerance; }))
          << "a car has no marker on the map";
    }
    // The loop finds cars without a marker; the count also finds markers without a car.
    EXPECT_EQ(marks.size(), cars);
  }
  void ExpectFinishOnMap() {
    // An endless race has no finish line, and then the flag must be hidden.
    const Ref<Transform> finish = sheetRace->race->Level()->IsEndless() ? nullptr : sheetRace->race->Level()->GetFinishLine();
    const Ref<SceneObject> flag = Find("Middle/finishlineImage");
    EXPECT_EQ(flag->IsActive(), bool(finish));
    if (finish) {
      EXPECT_LT(Distance(RectOf(*flag).AnchoredPosition(), OnMap(finish->Position())), mapTolerance);
    }
  }
  float DistanceToRoadOnMap() {  // in units; the player is at the origin
    float shortest = INFINITY;
    const auto& road = Find("Middle/line")->Get<Polyline>()->Points();
    for (size_t i = 1; i < road.size(); ++i) {
      const Vector2 segment = road[i] - road[i - 1];
      // Finds the point of the segment that is nearest to the origin, as a share of its length.
      // From (-10, 5) to (10, 5) it is 200 / 400 = .5, which gives (0, 5) and a distance of 5.
      // Clamping keeps the point between the ends, and the lower limit avoids a division by zero
      // if two points coincide.
      const float nearestShare = Clamp01(-Dot(road[i - 1], segment) / std::max(Dot(segment, segment), .001f));
      shortest = std::min(shortest, Magnitude(road[i - 1] + segment * nearestShare));
    }
    // Stays infinite if the line has fewer than two points, so a missing road fails the check.
    return shortest;
  }
  std::optional<SheetRace> sheetRace;
};

}  // namespace

TEST_F(WatchedRace, GaugesMatchAnEndlessRace) {
  const auto progress = [&] { return sheetRace->Player().TrackProgressVal(); };
  // Returns the first piece in the list with a checkpoint ahead of the player, which is the next
  // one as long as the list follows the track. It is null if no active piece has one.
  const auto nextCheckpoint = [&]() -> Ref<KovraEngine::TrackPiece> {
    for (auto& piece : sheetRace->race->Level()->trackManager->ActiveTrackPieces())
      if (piece && piece->DistanceCheckpoint() && piece->firstAINode()->trackProgressValue > progress()) return piece;
    return nullptr;
  };
  constexpr float distanceTolerance = 11;  // m; the gauges show steps of 10 m
  int comparisonsNearby = 0;
  const auto compareCheckpoint = [&] {
    const Ref<KovraEngine::TrackPiece> next = nextCheckpoint();
    const Ref<SceneObject> mark = Find("CheckpointMarker");
    // Leaves only this lambda, but the failure also ends the loop in Watch.
    ASSERT_EQ(mark->IsActive(), bool(next));
    if (!next) return;
    const float distance = next->firstAINode()->trackProgressValue - progress();
    EXPECT_NEAR(ShownDistance("DistanceMajorText", "DistanceMinorText")(), distance, distanceTolerance);
    const Color color = mark->FindDescendant("Icon")->Get<Image>()->GetColor();
    const bool isGreen = color.g > color.r;
    EXPECT_EQ(isGreen, next->isHealthRestoreCheckpoint) << "only checkpoints that repair the car should be green";

    // The marker stands on a checkpoint nearby, and at the map's edge for a distant one. In between it moves, and isn't checked.
    const Vector2 place = OnMap(next->firstAINode()->Position());
    const Vector2 edge(0, 148);  // where TrackMap.json places the marker
    const Vector2 shown = RectOf(*mark).AnchoredPosition();
    // A checkpoint 100 units away gives .68 and must be marked on its spot; one at 160 units gives
    // 1.08 and must be marked at the edge.
    const float relativeDistance = Magnitude(place) / Magnitude(edge);
    if (relativeDistance < .9f) {
      ++comparisonsNearby;
      EXPECT_LT(Distance(shown, place), mapTolerance);
    } else if (relativeDistance > 1) {
      EXPECT_LT(Distance(shown, edge), mapTolerance);
    }
  };
  const Gauge distance{.name = "distance",
      .shownValue = ShownDistance("DistanceContainer/Left", "DistanceContainer/Right"),
      .trueValue = progress,
      .tolerance = distanceTolerance};
  const Gauge checkpoints{.name = "checkpoints", .shownValue = ShownNumber("CheckpointText"), .trueValue = [] {
                            return float(LevelGoalCheck::NumCheckpointsHit());
                          }};
  Watch({.race = "Daily_Distance_Race01",
      .seconds = 45,
      .gauges = {distance, checkpoints, TimeLeft()},
      .atComparison = compareCheckpoint});
  // Without this, the test would pass even if no checkpoint had ever come near enough for its
  // position to be checked.
  EXPECT_GT(comparisonsNearby, 5);
}

TEST_F(WatchedRace, GaugesMatchARaceAgainstRivals) {
  const Gauge position{.name = "position",
      .shownValue = ShownNumber("RacePosition/Value/ScoreText"),
      .trueValue = [&] { return float(sheetRace->Player().CurrentRacePosition + 1); },
      .maxDelay = .5f};
  const Gauge cars{.name = "cars", .shownValue = ShownNumber("RacePosition/Value/TargetText"), .trueValue = [&] {
                     return float(sheetRace->race->CarManager()->HowManyCars());
                   }};
  const Gauge progress{.name = "progress",
      .shownValue = ShownNumber("ProgressMinor/ValueText"),
      .trueValue = [&] { return 100 * sheetRace->race->GetPlayerProgress(); },
      .tolerance = 1,
      .maxDelay = .2f};
  const Gauge time{.name = "time",
      .shownValue = ShownTime("TimerMinor"),
      .trueValue = [&] { return sheetRace->race->TimeElapsed(); },
      .tolerance = .03f};
  Watch({.race = "Wildcard_LA_4", .seconds = 30, .gauges = {position, cars, progress, time}});
}

TEST_F(WatchedRace, GaugesMatchARampage) {
  // Returns a reference, so that the gauge reads the current state and not a copy.
  const auto fury = [&]() -> auto& {
    return sheetRace->Player().object->Get<KovraEngine::Gameplay::EndlessTakedown::FuryMode>()->State();
  };
  int frame = 0;
  const auto hunt = [&] {
    constexpr int framesBetweenTakedowns = 6 * framesPerSecond;
    ++frame;
    // The counter is raised first, so the first takedown comes at frame 360, after 6 s. In 32 s
    // there is time for five, at frames 360, 720, 1080, 1440 and 1800.
    if (frame % framesBetweenTakedowns != 0) return;
    const auto& targets = sheetRace->race->CarManager()->GetRivalCarsNonAlloc();
    const auto target = std::ranges::find_if(targets, [](auto& car) { return car && !car->IsDead(); });
    // No rival is alive at the moment, so this turn is skipped and the next try comes 6 s later.
    if (target == targets.end()) return;
    const Ref<DriftCar> car = *target;  // a copy, since the list may change
    constexpr float damage = 60;        // of 100 points of health
    // The damage is registered before the car is taken down, so the manager knows about it by
    // then.
    sheetRace->race->TakedownEventManager()->RegisterDamageInflicted(damage, car);
    car->TakenDown();
  };
  const auto shownPoints = [&] {
    std::string text = Text("TakedownScore/ScoreContainer/ScoreText");
    // The commas between thousands have to go, since std::stof would stop at them.
    std::erase(text, ',');
    return std::stof(text);
  };
  const Gauge takedowns{.name = "takedowns",
      .shownValue = ShownNumber("TakedownScore/CountContainer/CountText"),
      .trueValue = [] { return float(LevelGoalCheck::NumTakedowns()); },
      .maxDelay = 4};
  // Points reach the score late, because they fly there from a panel and then count up. Hence the
  // delay of 4 s.
  const Gauge points{.name = "points",
      .shownValue = shownPoints,
      .trueValue = [] { return LevelGoalCheck::EndlessTakedownScore.value; },
      .maxDelay = 4};
  const Gauge furyRing{.name = "fury",
      .shownValue = [&] { return Find("ProgressFill")->Get<Image>()->FillAmount(); },
      .trueValue = [&] { return fury().Active() ? fury().TimeRemainingPercentage() : fury().PoolPercentage(); },
      .tolerance = .02f,
      .maxDelay = 1};
  Watch({.race = "Daily_Takedown_Race01", .seconds = 32, .gauges = {takedowns, points, TimeLeft(), furyRing}, .eachFrame = hunt});
  // Makes sure that the hunt took place, since gauges that stay at zero would match as well.
  EXPECT_GT(LevelGoalCheck::NumTakedowns(), 3);
}
