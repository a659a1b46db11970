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
    std::function<float()> shows, is;
    float off = 0, late = .1f;  // off: tolerance; late: allowed delay in s
    std::deque<float> lately = {};
  };

  // Drives the race until it ends or the time is up. drive: called each frame; look: called with each comparison.
  void Watch(
      const char* race, std::vector<Gauge> gauges, float seconds, const std::function<void()>& drive = [] {},
      const std::function<void()>& look = [] {}) {
    Screen::SetSize(1920, 1080);
    UserSettingsData::SetMetricUnits(true);
    whole.emplace(SheetRace::Named(race));
    Storage::User().ProgressData().currentRace = Row<DRace>(&whole->row);
    ASSERT_TRUE(whole->StartAndWait());
    Begin(whole->row);
    GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::sequenceEnded, .eventMessage = "introDone"});
    Add(gauges, {"speed", Number("Speedo/ValueText"), [&] { return float(whole->Player().Handling()->VisualSpeed()); }, 1, .2f});
    Add(gauges,
        {"boost", [&] { return Share("FillContainer/Fill", "FillContainer"); },
            [&] {
              const auto& handling = *whole->Player().Handling();
              return std::max(handling.IsBoosting() ? handling.BoostLeftTimer() : handling.BoostP(), 52 / 560.f);
            },
            .02f, .2f});
    for (int frame = 0; frame < int(seconds * 60) && whole->race->EngineState() == ENGINESTATE::running && !HasFailure(); ++frame) {
      drive();
      Frames(1, 1 / 60.);
      for (Gauge& gauge : gauges) {
        gauge.lately.push_back(gauge.is());
        if (gauge.lately.size() > size_t(gauge.late * 60)) gauge.lately.pop_front();
      }
      if (frame < 60 || frame % 6) continue;
      for (Gauge& gauge : gauges) {
        const auto [lowest, highest] = std::ranges::minmax(gauge.lately);
        const float shown = gauge.shows();
        EXPECT_TRUE(shown >= lowest - gauge.off && shown <= highest + gauge.off)
            << gauge.name << " is " << lowest << " to " << highest << ", but " << shown << " is shown after " << frame / 60.f
            << " s";
      }
      ExpectCarsOnMap();
      look();
    }
  }
  static void Add(std::vector<Gauge>& to, Gauge gauge) { to.push_back(std::move(gauge)); }

  std::string Text(const char* label) { return Find(label)->Get<TextLabel>()->Text(); }
  std::function<float()> Number(const char* label) {
    return [this, label] { return std::stof(Text(label)); };
  }
  std::function<float()> Distance(const char* whole, const char* hundredths) {  // m
    return [=, this] { return 1000 * std::stof(Text(whole) + Text(hundredths)); };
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
    const Vector3 way = place - PositionOf(whole->Player());
    return Vector2(way.x, way.z) * zoom;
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
    for (const Ref<DriftCar>& car : whole->race->CarManager()->GetAllCarsNonAlloc()) {
      if (!car || car->IsPlayer || car->DidGetTakenDown) continue;
      ++cars;
      const Vector2 place = OnMap(PositionOf(*car));
      EXPECT_TRUE(std::ranges::any_of(marks, [&](Vector2 mark) { return engine::Distance(mark, place) < 3; }))
          << "a car has no mark";
    }
    EXPECT_EQ(marks.size(), cars);
    const float yaw = whole->Player().object->Transform()->EulerAngles().y;
    EXPECT_GT(Dot(Euler(0, 0, RectOf(*Find("Middle/playerImage")).Angle()) * Vector3Up, Euler(0, 0, -yaw) * Vector3Up), .99f);
    const Ref<Transform> finish = whole->race->Level()->IsEndless() ? nullptr : whole->race->Level()->GetFinishLine();
    const Ref<SceneObject> flag = Find("Middle/finishlineImage");
    EXPECT_EQ(flag->IsActive(), bool(finish));
    if (finish) {
      EXPECT_LT(engine::Distance(RectOf(*flag).AnchoredPosition(), OnMap(finish->Position())), 3);
    }
    float off = INFINITY;  // the road has to pass the player's position
    const auto& road = Find("Middle/line")->Get<Polyline>()->Points();
    for (size_t i = 1; i < road.size(); ++i) {
      const Vector2 way = road[i] - road[i - 1];
      const float share = Clamp01(-Dot(road[i - 1], way) / std::max(Dot(way, way), .001f));
      off = std::min(off, Magnitude(road[i - 1] + way * share));
    }
    EXPECT_LT(off, 30 * zoom);
  }
  mutable std::optional<SheetRace> whole;
};

}  // namespace

TEST_F(WatchedRace, GaugesMatchAnEndlessRace) {
  const auto way = [&] { return whole->Player().TrackProgressVal(); };
  int near = 0;
  const auto look = [&] {
    Ref<KovraEngine::TrackPiece> next;
    for (auto& piece : whole->race->Level()->trackManager->ActiveTrackPieces())
      if (!next && piece && piece->DistanceCheckpoint() && piece->firstAINode()->trackProgressValue > way()) next = piece;
    const Ref<SceneObject> mark = Find("CheckpointMarker");
    ASSERT_EQ(mark->IsActive(), bool(next)) << "the next checkpoint";
    if (!next) return;
    EXPECT_NEAR(Distance("DistanceMajorText", "DistanceMinorText")(), next->firstAINode()->trackProgressValue - way(), 11);
    const Color color = mark->FindDescendant("Icon")->Get<Image>()->GetColor();
    EXPECT_EQ(color.g > color.r, next->isHealthRestoreCheckpoint) << "green ones repair the car";
    const Vector2 place = OnMap(next->firstAINode()->Position()), shown = RectOf(*mark).AnchoredPosition(), edge(0, 148);
    const float away = Magnitude(place) / Magnitude(edge);
    if (away < .9f) ++near;
    if (away < .9f || away > 1) {
      EXPECT_LT(engine::Distance(shown, away < 1 ? place : edge), 3);
    }
  };
  Watch(
      "Daily_Distance_Race01",
      {{"distance", Distance("DistanceContainer/Left", "DistanceContainer/Right"), way, 11},
          {"checkpoints", Number("CheckpointText"), [] { return float(LevelGoalCheck::NumCheckpointsHit()); }},
          {"time", Time("TimerMajor"), [&] { return whole->race->TimeLeft(); }, .03f, 1}},
      45, [] {}, look);
  EXPECT_GT(near, 5);
}

TEST_F(WatchedRace, GaugesMatchARaceAgainstRivals) {
  Watch("Wildcard_LA_4",
      {{"place", Number("RacePosition/Value/ScoreText"), [&] { return float(whole->Player().CurrentRacePosition + 1); }, 0, .5f},
          {"cars", Number("RacePosition/Value/TargetText"), [&] { return float(whole->race->CarManager()->HowManyCars()); }},
          {"progress", Number("ProgressMinor/ValueText"), [&] { return 100 * whole->race->GetPlayerProgress(); }, 1, .2f},
          {"time", Time("TimerMinor"), [&] { return whole->race->TimeElapsed(); }, .03f}},
      30);
}

TEST_F(WatchedRace, GaugesMatchARampage) {
  const auto fury = [&]() -> auto& {
    return whole->Player().object->Get<KovraEngine::Gameplay::EndlessTakedown::FuryMode>()->State();
  };
  int frame = 0;
  const auto hunt = [&] {  // takes a target down every six seconds
    ++frame;
    if (frame % 360 != 0) return;
    const auto& targets = whole->race->CarManager()->GetRivalCarsNonAlloc();
    const auto target = std::ranges::find_if(targets, [](auto& car) { return car && !car->IsDead(); });
    if (target == targets.end()) return;
    whole->race->TakedownEventManager()->RegisterDamageInflicted(60, *target);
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
          {"time", Time("TimerMajor"), [&] { return whole->race->TimeLeft(); }, .03f, 1},
          {"fury", [&] { return Find("ProgressFill")->Get<Image>()->FillAmount(); },
              [&] { return fury().Active() ? fury().TimeRemainingPercentage() : fury().PoolPercentage(); }, .02f, 1}},
      32, hunt);
  EXPECT_GT(LevelGoalCheck::NumTakedowns(), 3);
}
