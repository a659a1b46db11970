// Compares the animations of films, hints, lessons, offers and the pause menu with their records: see HudMotions.h.
#include "game/boot/Main.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/meta/missions/EngineHintManager.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DTraining.h"
#include "tests/ui/hud/HudMotions.h"
#include "ui/hud/PauseScreenMenus.h"
#include "ui/hud/PauseScreenModule.h"
#include "ui/hud/RaceExtenderPopup.h"

using namespace engine;
using namespace world;

struct ScreenMotions : HudMotions {
  ScreenMotions() : HudMotions(portraitScreen) { StandStill(); }

  // Shows the HUD as after the intro, and begins a record of these parts.
  void ShowAndWatch(std::vector<Ref<SceneObject>> parts) {
    hud->CanvasGroup()->SetAlpha(1);
    Play(.5);
    Watch(std::move(parts));
    motion->recordsPositions = true;
  }
  static void Turn(Vector2 screenSize) {
    ResizeScreen(screenSize);
    Frames(3);
  }
  Ref<SceneObject> Popups() const { return popups->PopupContainer()->object; }
};

TEST_F(ScreenMotions, OfAFilm) {
  using enum ENGINESTATE;
  const Row<DMission> mission = Data_Missions::StoryMissions().Campaign_Chapter02_Mission_05();
  DRace& race = *mission->race;
  race.gameMode = mission;
  Storage::User().ProgressData().currentMission = MakeShared<MissionData>(/*slot=*/0, mission, /*seed=*/1, /*difficulty=*/.5f);
  Begin(race);
  ShowAndWatch({Find("Film")});
  const auto changeState = [](ENGINESTATE from, ENGINESTATE to) {
    return [from, to] { GameEvents::EngineStateChanged({from, to}); };
  };
  Act("the car sets out", .5f, changeState(starting, rollingStart));
  Act("the title is shown", 2.5f, [] { SendHudEvent(HUD_EVENT_TYPE::displaySuper, /*seconds=*/1.5f); });
  Act("the race begins", 1, changeState(rollingStart, running));
  Act("the race is won", 1, changeState(running, wonLevel));
  motion->Compare("film");
}

// ---- hints

struct HintMotions : ScreenMotions {
  const Ref<KovraButton> pauseButton = Find("PauseButton")->Get<KovraButton>();  // the hint lifts it out of the screen

  HintMotions() { Begin(bench.rules); }

  // Shows the hint for players who keep crashing, and turns the device while it is open.
  void RecordHint(Vector2 screenSize, Vector2 turnedScreenSize) {
    Turn(screenSize);
    ShowAndWatch({Popups(), Find("LeftGroup")});
    AnnounceRestart();  // each hint appears only once in a race
    hud->CanvasGroup()->SetAlpha(1);
    Storage::User().TutorialData().SetTutorialProgress(Tutorial::Hint_BadDriver, 0, {.forceIfLess = true});
    Act("the hint for players who crash", 1.5f,
        [] { EngineHintManager::Instance()->HintConditionMet(ENGINE_HINT_TYPE::badDriverHint); });
    Act("the device is rotated", .5f, [&] { Turn(turnedScreenSize); });
    Act("the player pauses", 1, [&] { pauseButton->onClick(); });
    Act("the player resumes the race", 1, [&] { screen->HidePauseMenu(); });
  }
};

TEST_F(HintMotions, InBothOrientations) {
  RecordHint(portraitScreen, /*turnedScreenSize=*/landscapeScreen);
  motion->Compare("hint");
  RecordHint(landscapeScreen, /*turnedScreenSize=*/portraitScreen);
  motion->Compare("hint_wide");
}

// ---- lessons

TEST_F(ScreenMotions, OfLessons) {
  Make<Main>();                                          // HUDSteeringArrows runs its animation on Main
  Storage::User().TutorialData().AknowledgeLandscape();  // otherwise the screen stays in landscape
  Turn(portraitScreen);
  Begin(*DTraining::Training()->races.at(0));
  SendHudEvent(HUD_EVENT_TYPE::cacheTutorialPopups);
  ShowAndWatch({Popups(), Find("Thumbprint"), Find("TutorialAnimator")});
  const auto announceBoostStep = [](const char* step) {
    return [step] { GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_boost, .eventMessage = step}); };
  };
  const auto finishLesson = [&] {
    popups->CurrentPopup()->ClosePopup();
    Play(1);
  };
  Act("how to steer", 1.2f, [] { SendHudEvent(HUD_EVENT_TYPE::tutorial_steer); });
  finishLesson();
  Act("how to boost", 1.2f, announceBoostStep("prompt"));
  finishLesson();
  Act("the boost lesson ends", .5f, announceBoostStep("complete"));
  Act("how to brake, on a wide screen", 1.2f, [] {
    Turn(landscapeScreen);
    SendHudEvent(HUD_EVENT_TYPE::tutorial_brake);
  });
  finishLesson();
  motion->Compare("lessons");
}

// ---- the offer after a wreck, the pause menu

TEST_F(ScreenMotions, OfTheOfferToContinue) {
  Begin(bench.rules);
  const auto showOffer = [] { return UI::RaceExtenderPopup::ShowRaceExtenderPopup(nullptr); };
  // The first offer waits for the car's picture, which is then cached: the record shows an offer that is complete at once.
  Ref<UI::RaceExtenderPopup> offer = showOffer();
  ASSERT_TRUE(Await([&] { return offer->object->FindDescendant("Thumbnail")->Get<RawImage>()->GetTexture(); }));
  Play(1);
  offer->OnSkipClick();
  Play(1);

  ShowAndWatch({Popups()});
  Act("the car is wrecked", 1.5f, [&] { offer = showOffer(); });
  Act("the offer is declined", .5f, [&] { offer->OnSkipClick(); });
  motion->Compare("offer");
}

TEST_F(ScreenMotions, OfThePauseMenu) {
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  Begin(bench.rules);
  const Ref<SceneObject> menu = Find("PauseModule");
  const Ref<UI::PauseScreenModule> pause = menu->Get<UI::PauseScreenModule>();
  ShowAndWatch({menu});
  Act("the player pauses", 1, [&] { bench.race->togglePause(); });
  Act("the sound page", .5f, [&] { pause->OpenMenu(Find("SoundMenu")->Get<UI::PauseScreenMenu>()); });
  Act("back to the main page", .5f, [&] { pause->GoBack(); });
  Act("the player resumes the race", 1, [&] { screen->HidePauseMenu(); });
  motion->Compare("pause");
}
