// Compares the animations of films, hints, offers and the pause menu with their records in tests/ui/motion/, which describe what
// players see. MotionTest.cpp does the same for gauges.
#include "game/audio/AudioManager.h"
#include "game/boot/Main.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/meta/missions/EngineHintManager.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DTraining.h"
#include "tests/race/RaceBench.h"
#include "tests/ui/MotionRecorder.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "ui/hud/PauseScreenMenus.h"
#include "ui/hud/PauseScreenModule.h"
#include "ui/hud/RaceExtenderPopup.h"

using namespace engine;
using namespace world;
using HudEvent = HUD_EVENT_TYPE;

namespace {

struct ScreenMotions : GameHud {
  ScreenMotions() {
    KovraAudio::AudioManager::Initialize();
    bench.AddRoad(1500);
    bench.AddPlayer("gtx");
    // The car stands still, so that its gauges don't appear in the records.
    bench.Handling().SetEnabled(false);
    bench.Handling().carRB->SetKinematic(true);
  }
  void Watch(std::vector<Ref<SceneObject>> what) {  // begins a record of these objects
    hud->CanvasGroup()->SetAlpha(1);
    Play(.5);
    motion.emplace(std::move(what), hud->object);
    motion->recordsPositions = true;
  }
  // Records the animations after an event, which `trigger` causes.
  void Act(const std::string& title, float seconds, const std::function<void()>& trigger) {
    motion->RecordAct(title, int(std::lround(seconds * 10)), trigger, [&](float time) { bench.Run(time); });
  }
  void Turn(bool isUpright) {
    SetPortrait(isUpright);
    Frames(3);
  }
  Ref<SceneObject> Popups() const { return popups->PopupContainer()->object; }
  RaceBench bench;
  std::optional<MotionRecorder> motion;
};

}  // namespace

TEST_F(ScreenMotions, OfAFilm) {
  const Row<DMission> mission = Data_Missions::StoryMissions().Campaign_Chapter02_Mission_05();
  DRace& race = *mission->race;
  race.gameMode = mission;
  Storage::User().ProgressData().currentMission = MakeShared<MissionData>(/*slot=*/0, mission, /*seed=*/1, /*difficulty=*/.5f);
  Begin(race);
  Watch({Find("Film")});
  const auto changeState = [](ENGINESTATE from, ENGINESTATE to) -> std::function<void()> {
    return [from, to] { GameEvents::EngineStateChanged({from, to}); };
  };
  using enum ENGINESTATE;
  Act("the car sets out", .5f, changeState(starting, rollingStart));
  Act("the title is shown", 2.5f, [] { SendHudEvent(HudEvent::displaySuper, 1.5f); });
  Act("the race begins", 1, changeState(rollingStart, running));
  Act("the race is won", 1, changeState(running, wonLevel));
  motion->Compare("film");
}

TEST_F(ScreenMotions, OfHints) {
  Begin(bench.rules);
  const Ref<KovraButton> button = Find("PauseButton")->Get<KovraButton>();
  for (const bool isUpright : {true, false}) {
    Turn(isUpright);
    Watch({Popups(), Find("LeftGroup")});
    AnnounceRestart();  // each hint appears only once in a race, so the second round needs a new one
    hud->CanvasGroup()->SetAlpha(1);
    Storage::User().TutorialData().SetTutorialProgress(Tutorial::Hint_BadDriver, 0, {.forceIfLess = true});
    Act("the hint for players who crash", 1.5f,
        [] { EngineHintManager::Instance()->HintConditionMet(ENGINE_HINT_TYPE::badDriverHint); });
    Act("the device is rotated", .5f, [&] { Turn(!isUpright); });
    Act("the player pauses", 1, [&] { button->onClick(); });
    Act("the player resumes the race", 1, [&] { screen->HidePauseMenu(); });
    motion->Compare(isUpright ? "hint" : "hint_wide");
  }
}

TEST_F(ScreenMotions, OfLessons) {
  Make<Main>();                                          // HUDSteeringArrows runs its animation on Main
  Storage::User().TutorialData().AknowledgeLandscape();  // otherwise the screen stays in landscape
  Turn(true);
  Begin(*DTraining::Training()->races.at(0));
  SendHudEvent(HudEvent::cacheTutorialPopups);
  Watch({Popups(), Find("Thumbprint"), Find("TutorialAnimator")});
  const auto teach = [](HudEvent lesson) {
    return [lesson] { GameEvents::BroadcastHUDEvent({.eventType = lesson, .eventMessage = "prompt"}); };
  };
  const auto finishLesson = [&] {
    popups->CurrentPopup()->ClosePopup();
    Play(1);
  };
  Act("how to steer", 1.2f, teach(HudEvent::tutorial_steer));
  finishLesson();
  Act("how to boost", 1.2f, teach(HudEvent::tutorial_boost));
  finishLesson();
  Act("the boost lesson ends", .5f,
      [] { GameEvents::BroadcastHUDEvent({.eventType = HudEvent::tutorial_boost, .eventMessage = "complete"}); });
  Act("how to brake, on a wide screen", 1.2f, [&] {
    Turn(false);
    SendHudEvent(HudEvent::tutorial_brake);
  });
  finishLesson();
  motion->Compare("lessons");
}

TEST_F(ScreenMotions, OfTheOfferToContinue) {
  Begin(bench.rules);
  const auto show = [] { return UI::RaceExtenderPopup::ShowRaceExtenderPopup(nullptr); };
  Ref<UI::RaceExtenderPopup> offer = show();
  // Waits for the thumbnail, which is cached for the recording below.
  ASSERT_TRUE(Await([&] { return offer->object->FindDescendant("Thumbnail")->Get<RawImage>()->GetTexture(); }));
  Play(1);
  offer->OnSkipClick();
  Play(1);
  Watch({Popups()});
  Act("the car is wrecked", 1.5f, [&] { offer = show(); });
  Act("the offer is declined", .5f, [&] { offer->OnSkipClick(); });
  motion->Compare("offer");
}

TEST_F(ScreenMotions, OfThePauseMenu) {
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  Begin(bench.rules);
  const Ref<SceneObject> menu = Find("PauseModule");
  const Ref<UI::PauseScreenModule> pause = menu->Get<UI::PauseScreenModule>();
  Watch({menu});
  Act("the player pauses", 1, [&] { bench.race->togglePause(); });
  Act("the sound page", .5f, [&] { pause->OpenMenu(Find("SoundMenu")->Get<UI::PauseScreenMenu>()); });
  Act("back to the main page", .5f, [&] { pause->GoBack(); });
  Act("the player resumes the race", 1, [&] { screen->HidePauseMenu(); });
  motion->Compare("pause");
}
