#pragma once
#include <cmath>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>
#include "game/audio/AudioManager.h"
#include "tests/race/RaceBench.h"
#include "tests/ui/MotionRecorder.h"
#include "tests/ui/hud/GameHud.h"

// Records how parts of the race screen move after events. The records in tests/ui/motion/ describe what players see: after a change
// to the HUD, check the differences there.
struct HudMotions : GameHud {
  enum class Driver { Test, Touches };  // who or what steers the player's car

  RaceBench bench;
  std::optional<MotionRecorder> motion;
  std::function<void()> eachFrame;  // called before each frame; keeps cars in place, for example

  explicit HudMotions(engine::Vector2 screenSize, Driver driver = Driver::Test) {
    ResizeScreen(screenSize);
    KovraAudio::AudioManager::Initialize();  // the records also name the sounds
    bench.AddRoad(/*length=*/1500);
    bench.isSteeredByTouch = driver == Driver::Touches;
    bench.AddPlayer("gtx");
  }

  // ---- the race
  // Stops the race itself, so that it doesn't end, and only the test's own events reach the HUD.
  void FreezeRace() { bench.race->SetEnabled(false); }
  // Stops the car. Then its gauges don't change, and the panels above cars stay in place.
  void StandStill() { Stop(bench.Handling()); }
  static void Stop(KovraEngine::DriftHandling& car) {
    car.SetEnabled(false);
    car.carRB->SetKinematic(true);
  }
  // Runs the race at the usual frame rate, so that effects look as they do in the game.
  void Run(float seconds) {
    for (int frames = int(std::lround(seconds * 60)); frames > 0; --frames) {
      if (eachFrame) eachFrame();
      bench.Run(1 / 60.f);
    }
  }

  // ---- the record
  void Watch(std::vector<engine::Ref<engine::SceneObject>> parts) { motion.emplace(std::move(parts), hud->object); }
  // Records the changes in the time after an event, which `trigger` causes.
  void Act(const std::string& title, float seconds, const std::function<void()>& trigger) {
    const int tenths = int(std::lround(seconds * 10));
    motion->RecordAct(title, tenths, trigger, [&](float time) { Run(time); });
  }
};

// Records how gauges move while the player drives.
struct GaugeMotions : HudMotions {
  explicit GaugeMotions(Driver driver = Driver::Test) : HudMotions({1280, 720}, driver) {}

  // Starts the race at the end of its intro, and begins a record of these gauges.
  void Drive(std::initializer_list<const char*> gauges) { Drive(bench.rules, gauges); }
  void Drive(DRace& rules, std::initializer_list<const char*> gauges) {
    Begin(rules);
    GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::sequenceEnded, .eventMessage = "introDone"});
    std::vector<engine::Ref<engine::SceneObject>> parts;
    for (const char* gauge : gauges) parts.push_back(Find(gauge));
    Run(.5f);
    Watch(std::move(parts));
  }
};
