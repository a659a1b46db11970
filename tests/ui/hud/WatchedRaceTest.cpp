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

struct WatchedRace : GameHud {
  // A displayed value and the true one, which the gauge may show late or count up to.
  struct Gauge {
    const char* name;
    std::function<float()> shownValue;
    std::function<float()> trueValue;
    float tolerance = 0;
    float maxDelay = .1f;                 // s
    std::deque<float> recentValues = {};  // true values within maxDelay
  };

  // Drives the race until it ends or the time is up. drive: called each frame; look: called with each comparison.
  void Watch(
      const char* race, std::vector<Gauge> gauges, float seconds, const std::function<void()>& drive = [] {},
      const std::function<void()>& checkFrame = [] {}) {
    Screen::SetDeviceSize(1920, 1080);
    UserSettingsData::SetMetricUnits(true);
    sheetRace.emplace(SheetRace::Named(race));
    Storage::User().ProgressData().currentRace = Row<DRace>(&sheetRace->row);
    ASSERT_TRUE(sheetRace->StartAndWait());
    Begin(sheetRace->row);
    GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::sequenceEnded, .eventMessage = "introDone"});
    Add(gauges,
        {"speed", Number("Speedo/ValueText"), [&] { return float(sheetRace->Player().Handling()->VisualSpeed()); }, 1, .2f});
    Add(gauges,
        {"boost", [&] { return Share("FillContainer/Fill", "FillContainer"); },
            [&] {
              const auto& handling = *sheetRace->Player().Handling();
              return std::max(handling.IsBoosting() ? handling.BoostLeftTimer() : handling.BoostP(), 52 / 560.f);
            },
            .02f, .2f});
    for (int frame = 0; frame < int(seconds * 60) && sheetRace->race->EngineState() == ENGINESTATE::running && !HasFailure();
         ++frame) {
      drive();
      Frames(1, 1 / 60.);
      for (Gauge& gauge : gauges) {
        gauge.recentValues.push_back(gauge.trueValue());
        if (gauge.recentValues.size() > size_t(gauge.maxDelay * 60)) gauge.recentValues.pop_front();
      }
      if (frame < 60 || frame % 6) continue;
      for (Gauge& gauge : gauges) {
        const auto [lowest, highest] = std::ranges::minmax(gauge.recentValues);
        const float shown = gauge.shownValue();
        EXPECT_THAT(shown, testing::AllOf(testing::Ge(lowest - gauge.tolerance), testing::Le(highest + gauge.tolerance)))
            << gauge.name << " after " << frame / 60.f << " s";
      }
      ExpectCarsOnMap();
      checkFrame();
    }
  }
  static void Add(std::vector<Gauge>& to, Gauge gauge) { to.push_back(std::move(gauge)); }

  std::string Text(const char* label) { return Find(label)->Get<TextLabel>()->Text(); }
  std::function<float()> Number(const char* label) {
    return [this, label] { return std::stof(Text(label)); };
  }
  std::function<float()> Distance(const char* sheetRace, const char* hundredths) {  // m
    return [=, this] { return 1000 * std::stof(Text(sheetRace) + Text(hundredths)); };
  }
  std::function<float()> Time(const char* timer) {  // s
    return [=, this] {
      const auto part = [&](const char* name) { return std::stof(Find(timer)->FindDescendant(name)->Get<TextLabel>()->Text()); };
      return 60 * part("ValueMin") + part("ValueSec") + part("ValueCent") / 100;
    };
  }
  float Share(const char* part, const char* of) { return RectOf(*Find(part)).Width() / RectOf(*Find(of)).Width(); }

  // Positions on the map, in units from the player.
  static constexpr float zoom = .9f;
  Vector2 OnMap(Vector3 place) const {
    const Vector3 offset = place - PositionOf(sheetRace->Player());
    return Vector2(offset.x, offset.z) * zoom;
  }
  std::vector<Vector2> Marks(const char* name) {
    std::vector<Vector2> places;
    for (auto& child : Find("Middle")->Children())
      if (child->IsActive() && child->name.starts_with(name)) places.push_back(RectOf(*child).AnchoredPosition());
    return places;
  }
  void ExpectCarsOnMap() {
    const auto marks = Marks("otherCarImage");
    size_t cars = 0;
    for (const Ref<DriftCar>& car : sheetRace->race->CarManager()->GetAllCarsNonAlloc()) {
      if (!car || car->IsPlayer || car->DidGetTakenDown) continue;
      ++cars;
      const Vector2 place = OnMap(PositionOf(*car));
      EXPECT_TRUE(std::ranges::any_of(marks, [&](Vector2 mark) { return engine::Distance(mark, place) < 3; }))
          << "a car has no marker on the map";
    }
    EXPECT_EQ(marks.size(), cars);
    const float yaw = sheetRace->Player().object->Transform()->EulerAngles().y;
    EXPECT_GT(Dot(Euler(0, 0, RectOf(*Find("Middle/playerImage")).Angle()) * Vector3Up, Euler(0, 0, -yaw) * Vector3Up), .99f);
    const Ref<Transform> finish = sheetRace->race->Level()->IsEndless() ? nullptr : sheetRace->race->Level()->GetFinishLine();
    const Ref<SceneObject> flag = Find("Middle/finishlineImage");
    EXPECT_EQ(flag->IsActive(), bool(finish));
    if (finish) {
      EXPECT_LT(engine::Distance(RectOf(*flag).AnchoredPosition(), OnMap(finish->Position())), 3);
    }
    float distanceToRoad = INFINITY;  // the road has to pass the player's position
    const auto& road = Find("Middle/line")->Get<Polyline>()->Points();
    for (size_t i = 1; i < road.size(); ++i) {
      const Vector2 segment = road[i] - road[i - 1];
      const float share = Clamp01(-Dot(road[i - 1], segment) / std::max(Dot(segment, segment), .001f));
      distanceToRoad = std::min(distanceToRoad, Magnitude(road[i - 1] + segment * share));
    }
    EXPECT_LT(distanceToRoad, 30 * zoom);
  }
  mutable std::optional<SheetRace> sheetRace;
};

}  // namespace

TEST_F(WatchedRace, GaugesMatchAnEndlessRace) {
  const auto progress = [&] { return sheetRace->Player().TrackProgressVal(); };
  int near = 0;
  const auto checkFrame = [&] {
    Ref<KovraEngine::TrackPiece> next;
    for (auto& piece : sheetRace->race->Level()->trackManager->ActiveTrackPieces())
      if (!next && piece && piece->DistanceCheckpoint() && piece->firstAINode()->trackProgressValue > progress()) next = piece;
    const Ref<SceneObject> mark = Find("CheckpointMarker");
    ASSERT_EQ(mark->IsActive(), bool(next)) << "the next checkpoint";
    if (!next) return;
    EXPECT_NEAR(Distance("DistanceMajorText", "DistanceMinorText")(), next->firstAINode()->trackProgressValue - progress(), 11);
    const Color color = mark->FindDescendant("Icon")->Get<Image>()->GetColor();
    EXPECT_EQ(color.g > color.r, next->isHealthRestoreCheckpoint) << "only checkpoints that repair the car are green";
    const Vector2 place = OnMap(next->firstAINode()->Position()), shown = RectOf(*mark).AnchoredPosition(), edge(0, 148);
    const float relativeDistance = Magnitude(place) / Magnitude(edge);
    if (relativeDistance < .9f) ++near;
    if (relativeDistance < .9f || relativeDistance > 1) {
      EXPECT_LT(engine::Distance(shown, relativeDistance < 1 ? place : edge), 3);
    }
  };
  Watch(
      "Daily_Distance_Race01",
      {{"distance", Distance("DistanceContainer/Left", "DistanceContainer/Right"), progress, 11},
          {"checkpoints", Number("CheckpointText"), [] { return float(LevelGoalCheck::NumCheckpointsHit()); }},
          {"time", Time("TimerMajor"), [&] { return sheetRace->race->TimeLeft(); }, .03f, 1}},
      45, [] {}, checkFrame);
  EXPECT_GT(near, 5);
}

TEST_F(WatchedRace, GaugesMatchARaceAgainstRivals) {
  Watch("Wildcard_LA_4",
      {{"place", Number("RacePosition/Value/ScoreText"), [&] { return float(sheetRace->Player().CurrentRacePosition + 1); }, 0,
           .5f},
          {"cars", Number("RacePosition/Value/TargetText"), [&] { return float(sheetRace->race->CarManager()->HowManyCars()); }},
          {"progress", Number("ProgressMinor/ValueText"), [&] { return 100 * sheetRace->race->GetPlayerProgress(); }, 1, .2f},
          {"time", Time("TimerMinor"), [&] { return sheetRace->race->TimeElapsed(); }, .03f}},
      30);
}

TEST_F(WatchedRace, GaugesMatchARampage) {
  const auto fury = [&]() -> auto& {
    return sheetRace->Player().object->Get<KovraEngine::Gameplay::EndlessTakedown::FuryMode>()->State();
  };
  int frame = 0;
  const auto hunt = [&] {  // takes a target down every six seconds
    ++frame;
    if (frame % 360 != 0) return;
    const auto& targets = sheetRace->race->CarManager()->GetRivalCarsNonAlloc();
    const auto target = std::ranges::find_if(targets, [](auto& car) { return car && !car->IsDead(); });
    if (target == targets.end()) return;
    sheetRace->race->TakedownEventManager()->RegisterDamageInflicted(60, *target);
    Ref<DriftCar>(*target)->TakenDown();
  };
  Watch("Daily_Takedown_Race01",
      {{"takedowns", Number("TakedownScore/CountContainer/CountText"), [] { return float(LevelGoalCheck::NumTakedowns()); }, 0, 4},
          {"points",
              [&] {
                std::string text = Text("TakedownScore/ScoreContainer/ScoreText");
                std::erase(text, ',');
                return std::stof(text);
              },
              [] { return LevelGoalCheck::EndlessTakedownScore.value; }, 0, 4},
          {"time", Time("TimerMajor"), [&] { return sheetRace->race->TimeLeft(); }, .03f, 1},
          {"fury", [&] { return Find("ProgressFill")->Get<Image>()->FillAmount(); },
              [&] { return fury().Active() ? fury().TimeRemainingPercentage() : fury().PoolPercentage(); }, .02f, 1}},
      32, hunt);
  EXPECT_GT(LevelGoalCheck::NumTakedowns(), 3);
}
