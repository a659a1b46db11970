#include <set>
#include "engine/core/Assets.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Pointer.h"
#include "engine/window/Screen.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/takedowns/TakedownScores.h"
#include "game/services/AdsManager.h"
#include "game/services/ServerAds.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/HttpServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "ui/results/CurrencyShowerController.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;
using KovraEngine::DriftCar;
using UI::GameEndScreen;

namespace {

// The results of a mission's race against rivals, with a given finishing position.
struct Results : Interface {
  Row<DRace> race;
  StatsTrackingManager stats;
  Ref<UI::EndResultsModule> module;

  Results() {
    Templates::SetText("screens/GameEndScreen", ReadAsset("templates/screens/GameEndScreen.json"));
    const Row<DMission> mission = Data_Missions::StoryMissions().Item(0);
    race = mission->race.Get();
    race->gameMode = mission;
    race->raceMode = DRace::eRaceMode::RaceAI;
    race->requiredTakedowns = 0;
    race->requiredPlacement = 1;
    race->carOverride = "Car=mini";
    race->SetAsCurrentRace(1);
    auto& known = Data_Gameplay::StatsTracking();
    // Drift and close calls earn 100 and 20 cash.
    stats.SetStat(known.DriftTime(), 10);
    stats.SetStat(known.CloseCalls(), 2);
    stats.SetStat(known.AirTime(), 0);
  }
  static Ref<DriftCar> Finisher(const std::string& name, int place) {
    const Ref<SceneObject> object = SceneObject::Create(name);
    object->SetActive(false);
    const Ref<DriftCar> car = object->Add<DriftCar>();
    car->ghost = MakeShared<DGhost>(place + 10, name, DGhost::Descriptor("Car=mini"), 500);
    car->ghost->lapTime = 60 + float(place);
    car->FinishPosition = place;
    car->finalDriverType = DriftCar::DRIVERTYPE::AI;
    return car;
  }
  void RaceInVersus() {
    race = Data_Gameplay::VersusRaces().Item(0);
    race->gameMode = Data_Gameplay::Versus().Versus_4p();
    race->carOverride = "Car=mini";
    race->SetAsCurrentRace(1);
  }
  void Begin(DRace& run) {
    run.carOverride = "Car=mini";
    run.gameMode = race->gameMode;
    run.SetAsCurrentRace(1);
    LevelGoalCheck::SetGoalParams(&run);
  }
  void EndRace(int place, bool won, int count = 6, bool isOut = false) {
    LevelGoalCheck::SetLastRaceResult(won ? ENUM_RaceResultType::Won : ENUM_RaceResultType::Failed);
    GameEndScreen::Cars racers;
    for (int i = 0; i < count; ++i) racers.push_back(Finisher("Rival" + std::to_string(i), i));
    racers[size_t(place)]->IsPlayer = true;
    racers[size_t(place)]->DidCrash = isOut;
    GameEndScreen::OpenGameOver(stats, racers, racers[size_t(place)], isOut);
  }
  void Finish(int place, bool won, int count = 6, bool isOut = false) {  // creates only the results screen
    EndRace(place, won, count, isOut);
    const Ref<SceneObject> screen = Templates::Make("screens/GameEndScreen", root->Child("Canvas"));
    module = screen->FindDescendant("Results")->Get<UI::EndResultsModule>();
    module->SetVisible(true, Transition::Instant);
  }
  static void AllowAdverts() {
    AdsManager::Init();
    Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
    Storage::User().SettingsData().SetGDPRConsent(true, true, {});
  }
  void Press(std::initializer_list<const char*> names) const {  // one after the other
    for (const char* next : names) {
      world::Play(7);
      const Ref<KovraButton> button = module->object->Parent()->FindDescendant(next)->Get<KovraButton>();
      ASSERT_TRUE(button->object->IsActive() && button->IsInteractable()) << next;
      button->onClick();
    }
    world::Play(7);
  }
  Shared<ChallengeInfo> StartDailyRun(Row<DChallenge> daily) {
    const auto challenge = MakeShared<ChallengeInfo>(daily);
    Storage::User().ProgressData().AddEventInfo(challenge);
    race = daily->races[0];
    race->gameMode = daily;
    race->carOverride = "Car=mini";
    race->SetAsCurrentRace(1);
    LevelGoalCheck::SetGoalParams(race);
    return challenge;
  }
  void FinishDistanceRun(int checkpoints) {
    const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);
    Storage::User().ProgressData().AddEventInfo(MakeShared<ChainEventInfo>(event));
    event->distanceCheckpointsCash = {100, 150};  // the last value applies to all further checkpoints
    race = *std::ranges::find_if(event->races, [](Row<DRace> race) { return race->IsModeEndlessDistance(); });
    race->gameMode = event;
    race->SetAsCurrentRace(1);
    LevelGoalCheck::SetGoalParams(race);
    for (int i = 0; i < checkpoints; ++i) LevelGoalCheck::RegisterCheckpoint();
    Finish(0, true);
  }
  std::string Said(const std::string& result) const {
    return module->object->FindDescendant(result)->FindDescendant("Number")->Get<TextLabel>()->Text();
  }
  std::string Texts() const {  // all visible texts
    std::string texts;
    for (auto& label : module->object->All<TextLabel>(Scope::Descendants)) texts += label->Text() + "|";
    return texts;
  }
};

TEST_F(Results, AWinShowsItsEarningsRowByRow) {
  race->firstWinCash = {500};
  Storage::User().ProgressData().wasLastRaceFirstWin = true;
  Finish(0, true);
  EXPECT_EQ(module->EarnedCashTotal(), 120 + 500);
  world::Play(1);
  EXPECT_THAT(Texts(), testing::Not(testing::HasSubstr("Close Call")));
  world::Play(3);
  EXPECT_EQ(Shown(module->object),
      "Victory yellow | Position | 01/06 | icon/check green | Your time | 01:00.00 green | Results | "
      "01 black | face/1 | YOU black | <b>JOHN COOPER WORKS</b> Mini black | 01:00.00 black | "
      "02 | face/1 | Rival1 | <b>JOHN COOPER WORKS</b> Mini | 01:01.00 | "
      "03 | face/1 | Rival2 | <b>JOHN COOPER WORKS</b> Mini | 01:02.00 | "
      "04 | face/1 | Rival3 | <b>JOHN COOPER WORKS</b> Mini | 01:03.00 | "  // the list shows four of six
      "Earnings | Drift | 10.0s | icon/cash | 100 | Close Call | x2 | icon/cash | 20 | Victory | icon/cash | 500 | "
      "Total yellow | icon/cash | 620 yellow | Continue black");
}

TEST_F(Results, TellWhenOnlyPartOfAValueEarnsCash) {
  stats.SetStat(Data_Gameplay::StatsTracking().Destruction(), 325);
  Finish(0, true);
  world::Play(4);
  EXPECT_THAT(Shown(module->object), testing::HasSubstr("Destruction | +325 (max. +300) | icon/cash | 300"));
}

TEST_F(Results, ATouchSkipsToTheEndAndSoDoesReturn) {
  for (const bool byTouch : {true, false}) {
    SCOPED_TRACE(byTouch);
    Finish(0, true);
    world::Play(.2);
    if (byTouch) Tap({100, 100});
    else PressReturn();
    world::Play(byTouch ? .5 : 0);
    EXPECT_THAT(Texts(), testing::AllOf(testing::HasSubstr("Close Call"), testing::HasSubstr("120")));
    EXPECT_TRUE(module->object->FindDescendant("ButtonContinue")->Get<KovraButton>()->IsInteractable());
  }
}

TEST_F(Results, TripleCashIsOfferedOnlyWithConsent) {
  AdsManager::Init();
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  for (const bool hasAgreed : {false, true}) {
    Storage::User().SettingsData().SetGDPRConsent(hasAgreed, true, {});
    Finish(0, true);
    const Ref<GameEndScreen> screen = module->object->Parent()->Get<GameEndScreen>();
    screen->HandleNextButton();
    const Ref<SceneObject> offer = screen->object->FindDescendant("TripleCashContainer");
    EXPECT_EQ(offer->IsActive(), hasAgreed);
    if (!hasAgreed) {
      screen->object->Destroy();
      continue;
    }
    world::Play(1);
    EXPECT_EQ(Shown(offer), "icon/cash | Triple cash | <sprite name=Cash>360 yellow | 120 | Continue | Watch to triple black");
    const Ref<KovraButton> watch = offer->FindDescendant("ButtonWatchTripleCashAds")->Get<KovraButton>();
    watch->onClick();
    world::Play(1);
    PressEscape();  // leaves the advert early
    world::Play(1);
    EXPECT_TRUE(watch->object->IsActive() && watch->IsInteractable()) << "it still stands";
    watch->onClick();
    world::Play(7);
    const Value& sent = Data_Common::ServerCalls().profileUpdateInventory()->PassedData();
    EXPECT_EQ(sent["items"]["c_Cash"].AsInt(), 240) << "120 were paid before";
  }
}

TEST_F(Results, WithoutAnAdvertContinueLeavesAtOnce) {
  SignIn();
  race->SetAsCurrentRace(1);
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  Storage::User().SettingsData().SetGDPRConsent(true, true, {});
  Go(UIScreenType::Game);
  EndRace(0, true);
  world::Play(7);
  ASSERT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::GameEnd);
  const Ref<SceneObject> screen = UIScreenManager::GetCurrentScreenInstance()->object;
  EXPECT_EQ(screen->Get<UI::EndResultsModule>(Scope::Descendants)->EarnedCashTotal(), 120);
  screen->FindDescendant("ButtonContinue")->Get<KovraButton>()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() != UIScreenType::GameEnd; }));
}

// The mission's dialogue has a second line, which follows after the advert.
TEST_F(Results, ContinueWorksAfterATripleCashAdvert) {
  AllowAdverts();
  const auto mission = MakeShared<MissionData>(0, Data_Missions::StoryMissions().Campaign_Chapter02_Mission_05(), 1, 0.f);
  mission->SetProgress(mission->Required());
  Storage::User().ProgressData().currentMission = mission;
  Finish(0, true);
  Press({"ButtonContinue", "ButtonWatchTripleCashAds", "ButtonContinueAfterAd", "ButtonContinue"});
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}

TEST_F(Results, ARefusedTransitionLeavesOneButtonToContinue) {
  AllowAdverts();
  Finish(0, true);
  Press({"ButtonContinue", "ButtonWatchTripleCashAds"});
  Go(UIScreenType::Home, false);  // no transition to the home screen is possible from there
  const Ref<SceneObject> goOn = module->object->Parent()->FindDescendant("ButtonContinueAfterAd");
  goOn->Get<KovraButton>()->onClick();
  EXPECT_FALSE(goOn->IsActive());
  Press({"ButtonContinue"});
  Go(UIScreenType::Game, false);  // now it is possible
  Press({"ButtonContinue"});
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}

TEST_F(Results, PendingRewardsFollowTheResults) {
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  RaceInVersus();
  for (const bool hasNewLevel : {false, true}) {
    bool isNew = false;
    const std::string car = R"({"name": "civic", "display": "Car=civic", "upgrade": )" + std::to_string(hasNewLevel * 10000) + "}";
    Storage::User().GarageData().ParseCar("own civic", ReadJson(car), isNew);
    Storage::User().CalculateUserLevel();
    Finish(0, true);
    module->object->Parent()->Get<GameEndScreen>()->HandleNextButton();
    EXPECT_EQ(UI::Fader::IsFaderOnScreen(), hasNewLevel);  // the loading screen doesn't cover this transition
    world::Play(2);
    EXPECT_EQ(UIScreenManager::CurrentScreen() == UIScreenType::Rewards, hasNewLevel);
    module->object->Parent()->Destroy();
  }
}

TEST_F(Results, InPortraitTheCarIsVisibleBetweenEarningsAndDialogue) {
  Screen::SetSize(1080, 1920);
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, 1);
  Finish(0, true);
  world::Play(4);
  const auto edge = [&](const char* name, Vector2 corner) {
    const Ref<RectTransform> rect = module->object->FindDescendant(name)->Get<RectTransform>();
    return rect->ToScreen()(rect->Rect().At(corner)).y;
  };
  EXPECT_GT(edge("BonusesContainer", {0, 0}) - edge("ConvoPlace", {0, 1}), 320);
}

TEST_F(Results, InPortraitTheEarningsStayAboveTheUpcomingDialogue) {
  Screen::SetSize(1080, 1920);
  const auto mission = MakeShared<MissionData>(0, Data_Missions::StoryMissions().Campaign_Chapter02_Mission_05(), 1, 0.f);
  mission->SetProgress(mission->Required());
  Storage::User().ProgressData().currentMission = mission;
  Finish(0, true);
  ASSERT_TRUE(module->HasDialogToShow());
  const auto foot = [&] {
    const Ref<RectTransform> earnings = module->object->FindDescendant("BonusesContainer")->Get<RectTransform>();
    return earnings->ToScreen()(earnings->Rect().min).y;
  };
  world::Play(1.3f);
  const float coming = foot();
  world::Play(5);
  EXPECT_NEAR(foot(), coming, 1);
  const Ref<RectTransform> speaker = module->object->FindDescendant("ConvoPlace")->Get<RectTransform>();
  EXPECT_GT(coming, speaker->ToScreen()(speaker->Rect().max).y);
}

TEST_F(Results, TheDialogueDoesNotJump) {
  const auto mission = MakeShared<MissionData>(0, Data_Missions::StoryMissions().Campaign_Chapter02_Mission_05(), 1, 0.f);
  mission->SetProgress(mission->Required());
  for (const bool isOfMission : {false, true}) {
    SCOPED_TRACE(isOfMission);
    Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, isOfMission ? 99 : 1);
    if (isOfMission) Storage::User().ProgressData().currentMission = mission;
    Finish(0, true);
    std::set<std::pair<int, int>> places;
    for (int frame = 0; frame < 50; ++frame) {
      world::Frames();
      const auto talk = popups->CurrentPopup().As<UI::Popups::ConversationPopup>();
      if (!talk || talk->object->Get<CanvasGroup>()->Alpha() <= 0) continue;
      const Vector3 place = talk->currentPanel->repositionPanel->Position();
      places.insert({int(place.x), int(place.y)});
    }
    EXPECT_EQ(places.size(), 1);
    const Ref<SceneObject> meant = module->object->FindDescendant("ConvoPlace");
    EXPECT_NEAR(float(places.begin()->second), meant->Transform()->Position().y, 3);
    Screen::SetSize(isOfMission ? 1080 : 1920, isOfMission ? 1920 : 1080);  // rotates the device
    world::Play(1);
    const auto talk = popups->CurrentPopup().As<UI::Popups::ConversationPopup>();
    EXPECT_LT(Distance(talk->currentPanel->repositionPanel->Position(), meant->Transform()->Position()), 3);
    UIPopupManager::CloseAllActivePopups();
    module->object->Parent()->Destroy();
    world::Play(1);
  }
}

TEST_F(Results, ALostRacePaysNothingAndCanBeRetried) {
  Finish(4, false);
  world::Play(4);
  EXPECT_EQ(module->EarnedCashTotal(), 0);
  EXPECT_THAT(Texts(),
      testing::AllOf(testing::HasSubstr("You Lost"), testing::HasSubstr("05/06"), testing::Not(testing::HasSubstr("Drift"))));
  EXPECT_TRUE(module->object->FindDescendant("ButtonRetry")->IsActive());
}

TEST_F(Results, AWreckIsShownAsNotFinishedInAllModes) {
  const struct {
    void (*ask)(DRace& race);
    int racers;
    const char* shown;
  } races[] = {{[](DRace& race) { race.requiredPlacement = 1; }, 4, "Position | DNF red | icon/close red | Your time | DNF red"},
      {[](DRace& race) { race.requiredTakedowns = 3; }, 1, "Your time | 01:00.00 red | Takedowns | DNF red | icon/close red"},
      {[](DRace& race) { race.requiredAirTime = 12; }, 1, "Your time | 0.00 red | Target time | DNF red | icon/close red"},
      {[](DRace& race) { race.timeLimit = 90; }, 1, "Your time | 01:00.00 red | Target time | DNF red | icon/close red"},
      {[](DRace& race) { race.raceMode = DRace::eRaceMode::Survival; }, 1,
          "Your time | 01:00.00 | Survival | Lost red | icon/close red"}};
  for (auto& [ask, racers, shown] : races) {
    DRace run;
    ask(run);
    Begin(run);
    Finish(0, false, racers, true);
    world::Play(3);
    EXPECT_EQ(Shown(module->object->FindDescendant("ResultsContainer")), shown);
    module->object->Parent()->Destroy();
  }
  Storage::User().ProgressData().AddEventInfo(MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p()));
  RaceInVersus();
  Finish(1, false, 4, true);
  world::Play(3);
  EXPECT_EQ(Shown(module->object->FindDescendant("ResultsContainer")),
      "Position | DNF red | icon/close red | Respect | 0 red | coin/respect");
  EXPECT_THAT(Shown(module->object->FindDescendant("Leaderboard")),
      testing::EndsWith("YOU black | <b>JOHN COOPER WORKS</b> Mini black | DNF black"));
}

TEST_F(Results, RetryOpensTheCarSelection) {
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  race->carOverrideUpgrade = 9;
  Finish(4, false);
  Press({"ButtonRetry"});
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car));
  const int lent = DUpgradeData::GetUpgradeData(Data_Cars::car().mini())->CalculatePI(9);
  EXPECT_EQ(popups->CurrentPopup()->object->FindDescendant("ValueText")->Get<TextLabel>()->Text(), std::to_string(lent));
}

TEST_F(Results, AVersusRematchStartsWithTheCarSelection) {
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  const auto versus = MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
  Storage::User().ProgressData().AddEventInfo(versus);
  RaceInVersus();
  versus->SetInitialVersusRace();
  Finish(3, false, 4);
  race->carOverride.clear();  // the next race may be the same, and versus lends no cars
  Press({"ButtonRetry"});
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid));
}

TEST_F(Results, ExplainWhyARaceWasLost) {
  for (const auto& [lose, why] : std::vector<std::pair<void (*)(DRace&), const char*>>{{[](DRace& run) {
                                                                                          run.damageLimit = .1f;
                                                                                          LevelGoalCheck::AddPlayerDamage(20);
                                                                                        },
                                                                                           "Car took too much damage"},
           {[](DRace& run) {
              run.requiredPlacement = 1;
              LevelGoalCheck::ReachedNode("", 5);
            },
               "Did not place high enough"}}) {
    DRace run;
    Begin(run);
    lose(run);
    EXPECT_TRUE(LevelGoalCheck::IsLevelFailed());
    Finish(4, false);
    EXPECT_THAT(Texts(), testing::HasSubstr(why));
    module->object->Parent()->Destroy();
  }
}

TEST_F(Results, ALostTrainingRaceHasToBeRetried) {
  race = DTraining::Training()->races.back();
  race->gameMode = DTraining::Training();
  race->carOverride = "Car=mini";
  race->SetAsCurrentRace(1);
  for (const bool won : {false, true}) {
    Finish(0, won, 1);
    world::Play(4);
    EXPECT_THAT(Interface::Texts(popups->CurrentPopup()->object), testing::Contains(won ? "MISSION COMPLETE" : "FAIL"));
    EXPECT_EQ(Shown(module->object->FindDescendant("ButtonsContainer")), won ? "Practice | Continue black" : "Retry black");
    EXPECT_STREQ(Tint(module->object->FindDescendant("ButtonRetry")->Get<Image>()->GetColor()), won ? "" : " yellow");
    UIPopupManager::CloseAllActivePopups();
    module->object->Parent()->Destroy();
  }
}

// The required value is shown beside the player's own.
TEST_F(Results, ShowTheGoalAndTheResult) {
  stats.SetStat(Data_Gameplay::StatsTracking().AirTime(), 13.996f);
  const struct {
    void (*ask)(DRace& race);
    const char *won, *lost;
  } races[] = {{[](DRace& race) { race.timeLimit = 90; }, "Your time | 01:00.00 green | Target time | 01:30.00 | icon/check green",
                   "Your time | DNF red | Target time | 01:30.00 | icon/close red"},
      {[](DRace& race) { race.timeLimit = 59.9f; }, "Your time | 00:59.90 green | Target time | 00:59.90 | icon/check green",
          "Your time | DNF red | Target time | 00:59.90 | icon/close red"},
      {[](DRace& race) { race.requiredAirTime = 12.5f; }, "Your time | 13.99 green | Target time | 12.50 | icon/check green",
          "Your time | 13.99 red | Target time | 12.50"},
      {[](DRace& race) { race.requiredTakedowns = 3; }, "Your time | 01:00.00 | Takedowns | 2/3 | icon/check green",
          "Your time | 01:00.00 | Takedowns | 2/3 | icon/close red"},
      {[](DRace& race) { race.raceMode = DRace::eRaceMode::Survival; },
          "Your time | 01:00.00 | Survival | Survived green | icon/check green", nullptr}};  // only lost by a wreck
  for (auto& [ask, whenWon, whenLost] : races)
    for (const bool won : {true, false}) {
      if (!won && !whenLost) continue;
      DRace run;
      ask(run);
      Begin(run);
      for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterTakedown();
      Finish(0, won, 1);
      EXPECT_NE(module->object->FindDescendant("ButtonRetry")->IsActive(), won) << "a mission is won once";
      world::Play(3);
      EXPECT_EQ(Shown(module->object->FindDescendant("ResultsContainer")), won ? whenWon : whenLost);
      module->object->Parent()->Destroy();
    }
}

// The race's clock continues while the car is shown at the finish.
TEST_F(Results, AWonRaceStaysWonWhenItsTimeRunsOut) {
  const Ref<GameEngine> engine = SceneObject::Create("race")->Add<GameEngine>();
  engine->SetEnabled(false);
  stats.SetStat(Data_Gameplay::StatsTracking().AirTime(), 14);
  DRace run;
  run.requiredAirTime = 12;
  run.timeLimit = 75;
  GameEngine::currentRace = &run;
  Begin(run);
  engine->OverrideTimeElapsed(76);
  Finish(0, true, 1);
  EXPECT_EQ(Said("RaceResultTargetTime"), "12.00");
}

TEST_F(Results, VersusResultsDependOnTheFinishingPosition) {
  const auto versus = MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
  Storage::User().ProgressData().AddEventInfo(versus);
  RaceInVersus();
  for (auto [place, title, ordinal, change, points] : {std::tuple{0, "Victory", "1st", 30, "+30"}, {1, "Results", "2nd", 10, "+10"},
           {2, "Results", "3rd", 0, "0"}, {3, "You Lost", "4th", -20, "-20"}}) {
    versus->UpdateRaceEndVersusData(Value::Map{{"change", change}});
    Finish(place, place == 0, 4);
    world::Play(3);
    EXPECT_EQ(Said("RaceResultVersusPoints"), points);
    EXPECT_EQ(Said("RaceResultPosition"), ordinal);
    EXPECT_EQ(module->object->FindDescendant("OutcomeTitle")->Get<TextLabel>()->Text(), title);
    module->object->Parent()->Destroy();
  }
}

// New players see little more than the dialogue, but the title "Results" alone would look like a win.
TEST_F(Results, NewPlayersSeeTheirVersusPositionUnlessTheyWin) {
  Storage::User().ProgressData().AddEventInfo(MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p()));
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, 1);
  RaceInVersus();
  Finish(1, true, 4);  // positions that earn a case count as a win
  world::Play(4);
  EXPECT_EQ(Said("RaceResultPosition"), "2nd");
  EXPECT_TRUE(module->object->FindDescendant("RaceResultPosition")->IsActive());
  EXPECT_FALSE(module->object->FindDescendant("RaceResultVersusPoints")->IsActive());
  const auto speech = UIPopupManager::Instance()->GetPopupInstance<UI::Popups::ConversationPopup>(UIPopupType::Conversation);
  EXPECT_EQ(speech->ConvoData(), Data_UI::TutorialPopup().Tutorial_VersusEnd()) << "a second place is no first win";
  module->object->FindDescendant("ButtonRetry")->Get<KovraButton>()->onClick();
  world::Play(1);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Conversation)) << "nobody speaks over the choice of a car";
}

TEST_F(Results, ADistanceRaceAlsoPaysForCheckpoints) {
  FinishDistanceRun(3);
  EXPECT_EQ(module->EarnedCashTotal(), 120 + 100 + 150 + 150);
}

TEST_F(Results, ShowWhetherEarningsAreScrolledOutOfSight) {
  for (const auto& [checkpoints, touchedAfter] : {std::pair(1, 1.), {40, 1.}, {40, .2}}) {  // s; while the rows appear, or before
    SCOPED_TRACE(checkpoints);
    FinishDistanceRun(checkpoints);
    world::Play(touchedAfter);
    Tap({100, 100});  // skips the animation
    world::Play(1);
    const Ref<SceneObject> arrow = module->object->FindDescendant("MoreAbove");
    EXPECT_EQ(arrow->IsActive(), checkpoints > 1);
    module->object->FindDescendant("EarningsList")->Get<ScrollView>()->SetNormalizedPosition({0, 1});
    world::Frames(2);
    EXPECT_FALSE(arrow->IsActive());
    module->object->Parent()->Destroy();
  }
}

TEST_F(Results, TheLastEarningsStayVisibleInLandscape) {
  FinishDistanceRun(10);
  world::Play(6);
  const Ref<SceneObject> arrow = module->object->FindDescendant("MoreAbove");
  EXPECT_FALSE(arrow->IsActive()) << "upright there is room for all";
  Screen::SetSize(1920, 1080);
  world::Play(1);
  EXPECT_TRUE(arrow->IsActive());
  const auto edges = [](RectTransform& rect) {
    return std::pair(rect.ToScreen()(rect.Rect().min).y, rect.ToScreen()(rect.Rect().max).y);
  };
  const float top = edges(RectOf(*module->object->FindDescendant("EarningsList"))).second;
  for (auto& row : module->object->All<EarningRow>(Scope::Descendants))
    if (const auto [foot, head] = edges(row->rect); foot < top) {
      EXPECT_LE(head, top + 1) << "none is cut";
    }
}

TEST_F(Results, ATakedownRacePaysForStylesAndStreaks) {
  const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);
  Storage::User().ProgressData().AddEventInfo(MakeShared<ChainEventInfo>(event));
  static DRace run;
  run.carOverride = "Car=mini";
  run.raceMode = DRace::eRaceMode::Takedown;
  run.isEndless = true;
  run.gameMode = event;
  race = &run;
  race->SetAsCurrentRace(1);
  LevelGoalCheck::SetGoalParams(race);
  const Ref<DriftCar> player = Finisher("Player", 0), rival = Finisher("Target", 1);
  player->IsPlayer = true;
  rival->object->Add<KovraEngine::TakedownOpponentData>()->TargetType = TakedownTargetType::Standard;
  LevelGoalCheck::EndlessTakedownScores = MakeShared<TakedownScores>();
  LevelGoalCheck::EndlessTakedownScores->RecordTakedown({.SourceCar = player,
      .TargetCar = rival,
      .TakedownStyles = {{Data_Gameplay::Takedowns().Item(0), 100, 50}},
      .StreakCount = 1,
      .StreakCash = 30,
      .StreakPoints = 20});
  LevelGoalCheck::EndlessTakedownScores->RecordTakedown(
      {.SourceCar = player, .TargetCar = rival, .StreakCount = 2, .StreakCash = 45, .StreakPoints = 25});
  Finish(0, true);
  EXPECT_EQ(module->EarnedCashTotal(), 120 + 50 + 30 + 45);
  world::Play(7);
  EXPECT_EQ(Shown(module->object),
      "Finish | Takedowns | 0 | Points | 45 | icon/flag | 0/0 | case/custom | "
      "Earnings | Drift | 10.0s | icon/cash | 100 | Close Call | x2 | icon/cash | 20 | "
      "target/brakmor | Death from above <color=#2bacff>X1</color> | 100 | icon/cash | 50 | takedown/dfa | "
      "Combo | 45 | icon/cash | 75 | takedown/combo | Total yellow | icon/cash | 245 yellow | Continue black");
}

// The server has evaluated the score before the results open.
TEST_F(Results, ADailyChallengeShowsItsScoreAndTheNewRank) {
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Takedown();
  const auto challenge = StartDailyRun(daily);
  const auto row = [](int place, int user, int score) {
    return Value::Map{{"position", place}, {"userID", user}, {"name", "Ada"}, {"scoreDetails", Value::Map{{"score", score}}},
        {"carDetails", Value::Map{{"display", ""}, {"pi", 700 + place}}}};
  };
  challenge->ParseServerData(Value::Map{
      {"currentRound", Value::Map{{"leaders", Value::List{row(1, 1, 9000), row(2, 2, 8000), row(3, 3, 7000), row(4, 4, 6000)}}}}});
  const Ref<DriftCar> player = Finisher("Player", 0);
  player->IsPlayer = true;
  LevelGoalCheck::EndlessTakedownScores = MakeShared<TakedownScores>();
  LevelGoalCheck::EndlessTakedownScores->RecordTakedown({.SourceCar = player, .TargetCar = player, .BasePoints = 1200});
  challenge->UpdateYourPlayerLeaderboardData(row(9, 5, 1500));
  for (const auto& [best, place] : {std::pair(1500, 9), {1200, 7}}) {
    challenge->UpdateYourPlayerLeaderboardData(row(place, 5, best));
    Finish(0, false);
    EXPECT_EQ(Said("RaceResultTakedownPoints"), "1,200");
    const bool isBetter = best == 1200;
    EXPECT_EQ(module->object->FindDescendant("RaceResultTakedown")->FindDescendant("BestPB")->IsActive(), isBetter);
    EXPECT_EQ(module->object->FindDescendant("RaceResultChallengeRank")->IsActive(), isBetter);
    world::Play(2);
    EXPECT_EQ(Shown(module->object->FindDescendant("Leaderboard")),
        "Leaderboard | Points | 01 | face/1 | Ada | 701 | 9,000 | 02 | face/1 | Ada | 702 | 8,000 | 03 | face/1 | Ada | 703 | "
        "7,000 | " +
            std::string(isBetter ? "07 | face/1 | Ada | 707 | 1,200" : "09 | face/1 | Ada | 709 | 1,500"));
    EXPECT_TRUE(module->object->FindDescendant("ButtonRetry")->IsActive());
    module->object->FindDescendant("ButtonRetry")->Get<KovraButton>()->onClick();
    EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car)) << "for another try";
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
    module->object->Parent()->FindDescendant("ButtonLeaderboard")->Get<KovraButton>()->onClick();
    EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Leaderboard));
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
    module->object->Parent()->Destroy();
  }
  Storage::User().ProgressData().raceEndedByGracePeriod = true;
  Finish(0, false);
  EXPECT_FALSE(module->object->FindDescendant("ButtonRetry")->IsActive()) << "the day is over";
}

TEST_F(Results, ARejectedScoreListsNoEarnings) {
  StartDailyRun(Data_Gameplay::Challenges().Daily_Distance());
  for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterCheckpoint();
  using Reason = ENUM_ServerInvalidationReason;
  for (const Reason refused : {Reason::None, Reason::UnhandledError}) {
    LevelGoalCheck::Invalidate(refused);
    Finish(0, false);
    world::Play(7);
    const auto rows = module->object->All<EarningRowDistance>(Scope::Descendants);
    EXPECT_EQ(rows.size(), refused == Reason::None ? 2u : 0u);
    for (auto& row : rows)
      EXPECT_THAT(Shown(row->object), testing::MatchesRegex("Checkpoints . 0[12] . Cap reached . icon/flag"))
          << "of the day's cash";
  }
}

// The round may end while the player drives.
TEST_F(Results, TheEndOfTheRoundIsAnnounced) {
  StartDailyRun(Data_Gameplay::Challenges().Daily_Distance());
  Go(UIScreenType::Game);
  Storage::User().ProgressData().raceEndedByGracePeriod = true;
  EndRace(0, false, 1);
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  EXPECT_THAT(Interface::Texts(popups->CurrentPopup()->object), testing::Contains("Round ended"));
  EXPECT_TRUE(UIScreenManager::GetScreen(UIScreenType::Game)) << "the race is seen behind the results";
  const Ref<SceneObject> screen = UIScreenManager::GetCurrentScreenInstance()->object;
  EXPECT_FALSE(screen->FindDescendant("ButtonRetry")->IsActive());
  EXPECT_FALSE(Storage::User().ProgressData().raceEndedByGracePeriod) << "the next one hasn't";
  EXPECT_GT(screen->FindDescendant("Background")->Get<CanvasGroup>()->Alpha(), .5f) << "or nothing can be read before the race";
}

TEST_F(Results, RetryAfterTheEndOfTheRoundLeavesTheResults) {
  auto& known = Data_Gameplay::StatsTracking();
  for (const Row<DStatsTracking> paid : {known.DriftTime(), known.CloseCalls()}) stats.SetStat(paid, 0);
  const auto challenge = StartDailyRun(Data_Gameplay::Challenges().Daily_Distance());
  Go(UIScreenType::Game);
  EndRace(0, false, 1);
  ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::GameEnd; }));
  world::Play(5);
  const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;
  challenge->ParseServerData(
      Value::Map{{"currentRound", Value::Map{{"eventStart", now - 6000}, {"eventEnd", now - 600}, {"nextRound", now + 6000}}}});
  UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("ButtonRetry")->Get<KovraButton>()->onClick();
  const auto told = popups->CurrentPopup().As<UI::Popups::MessagePopup>();
  ASSERT_TRUE(told && !popups->IsPopupOpen(UIPopupType::Garage_Car));
  told->OnConfirmPressed();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() != UIScreenType::GameEnd; }));
}

// After the first daily challenge, a character asks the player to come back every day; the dialogue's button continues.
TEST_F(Results, TheFirstDailyChallengeEndsWithADialogue) {
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::EndlessTakedown, 1);
  StartDailyRun(Data_Gameplay::Challenges().Daily_Distance());
  Finish(0, false, 1);
  world::Play(7);
  EXPECT_EQ(Shown(module->object),
      "Finish | Earnings | Drift | 10.0s | icon/cash | 100 | Close Call | x2 | icon/cash | 20 | Total yellow | icon/cash | "
      "120 yellow | icon/cup | Retry");
  const auto speech = popups->CurrentPopup().As<UI::Popups::ConversationPopup>();
  ASSERT_TRUE(speech);
  EXPECT_EQ(Shown(speech->object),
      "person/Vorlan | crest/DDS_black | Vorlan yellow | The Cavalry | They're on the streets day and night, and they don't take "
      "days off. Come back every day and keep them busy. | Continue black");
  EXPECT_EQ(Storage::User().TutorialData().GetTutorialProgress(Tutorial::EndlessTakedown), 2);
}

// The results' own button continues the dialogue, and shows the player's answer.
TEST_F(Results, TheContinueButtonAnswersTheMissionDialogue) {
  const auto mission = MakeShared<MissionData>(0, Data_Missions::StoryMissions().Campaign_Chapter02_Mission_05(), 1, 0.f);
  mission->SetProgress(mission->Required());
  Storage::User().ProgressData().currentMission = mission;
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  Finish(0, true);
  world::Play(7);
  const Ref<SceneObject> next = module->object->FindDescendant("ButtonContinue");
  EXPECT_TRUE(PointerDispatcher::CanTouch(*next));
  for (const char* speaker : {"Sarnoval", "Vorlan"}) {  // one after the other
    EXPECT_THAT(Shown(popups->CurrentPopup()->object), testing::HasSubstr(speaker));
    next->Get<KovraButton>()->onClick();
    world::Play(3);
  }
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}

// In chain events, the server triples the cash in the case. A refused request is repeated once.
TEST_F(Results, AnAdvertRewardInAChainEventIsRequestedAtMostTwice) {
  HttpServer server;
  std::atomic<int> asked = 0;
  server.Put("/.*", [&](const httplib::Request& request, httplib::Response& reply) {
    asked += request.path.ends_with("raceReward");
    reply.set_content(R"({"error": 700, "message": "why"})", "text/plain");
  });
  server.Start();
  SignIn();
  AllowAdverts();
  Go(UIScreenType::Home);  // otherwise the error would lead back to the start
  FinishDistanceRun(1);
  Storage::ServerSettings().SetServerURL(server.Address() + "/");
  Press({"ButtonContinue", "ButtonWatchTripleCashAds"});
  for (const int times : {1, 2}) {
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
    EXPECT_EQ(asked, times);
    world::Play(1);
    popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
    world::Play(1);
  }
  world::Play(1);
  EXPECT_EQ(asked, 2);
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

// Both retrying and continuing may show an advert first.
TEST_F(Results, AnAdvertMayFollowTheResults) {
  AllowAdverts();
  ServerAds::Initialize(ReadJson(R"({"id": 1, "enabled": 1, "set": {"minSecondsBetweenAds": 0, "showAdsMissions": 1}})"));
  for (const char* button : {"ButtonRetry", "ButtonContinue"}) {
    SCOPED_TRACE(button);
    Go(UIScreenType::GameEnd);
    Finish(3, false);
    world::Play(7);
    module->object->Parent()->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(1);
    const Ref<SceneObject> advert = screens->Canvas()->object->FindDescendant("AdCard");
    EXPECT_TRUE(advert);
    EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Garage_Car));
    world::Play(4);
    EXPECT_FALSE(advert);
    EXPECT_NE(popups->IsPopupOpen(UIPopupType::Garage_Car), UIScreenManager::CurrentScreen() != UIScreenType::GameEnd);
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
}

TEST_F(Results, WriteUnitsInThePlayersLanguage) {
  DCopy::SetLanguage(DCopy::eLanguage::ja);
  EXPECT_EQ(EarningRow::GetTranslationForValue("2.0s"), "2.0秒");
  EXPECT_EQ(EarningRow::GetTranslationForValue(""), "");
  EXPECT_EQ(EarningRow::GetTranslationForValue("12 mi"), "12 mi");
}

// Records the coins of a shower: their number and value, and whether the last one arrives.
struct Coins : Interface {
  std::vector<int> landed;
  int last = 0;
  Ref<CurrencyShowerController> shower =
      Templates::Make("widgets/CurrencyShower", root->Child("Canvas"))->Get<CurrencyShowerController>();
  void Fly(eCurrencyType currency, int amount) {
    landed.clear();
    last = 0;
    const CurrencyShowerController::CoinCallback land(shower.Get(), [this](CurrencyShowerController::CoinData coin) {
      landed.push_back(coin.coinValue);
      last += coin.lastCoin;
    });
    shower->StartShower(currency, amount, {0, 0}, {500, 900}, 1, true, land, 0);
  }
};

TEST_F(Coins, TheAmountHasItsCurrencysColor) {
  const Ref<TextLabel> amount = shower->object->Child("TxtValue")->Get<TextLabel>();
  std::vector<Color> seen;
  for (auto currency :
      {eCurrencyType::Star, eCurrencyType::Cash, eCurrencyType::Gold, eCurrencyType::Power, eCurrencyType::Respect}) {
    Fly(currency, 20);
    const Color color = amount->GetColor();
    for (const Color& other : seen) EXPECT_FALSE(color == other);
    seen.push_back(color);
  }
  Fly(eCurrencyType::Star, 20);
  EXPECT_EQ(amount->GetColor(), Color(1, 1, 1, 1));
}

TEST_F(Coins, CarryTheWholeAmount) {
  for (auto [currency, amount, count, value] :
      {std::tuple{eCurrencyType::Cash, 5, 1, 5}, {eCurrencyType::Cash, 1000, 30, 33}, {eCurrencyType::Star, 7, 7, 1}}) {
    Fly(currency, amount);
    world::Play(2.5);
    EXPECT_EQ(landed, std::vector<int>(size_t(count), value)) << amount;
    EXPECT_EQ(last, 1);
    EXPECT_FALSE(shower->object->IsActive());
  }
  Fly(eCurrencyType::Gold, 20);
  world::Play(.3);
  EXPECT_THAT(Shown(shower->object), testing::AllOf(testing::StartsWith("coin/gold"), testing::EndsWith("+20 yellow")));
  shower->object->SetActive(false);  // deactivation ends the shower with a last callback
  EXPECT_EQ(last, 1);
  Fly(eCurrencyType::Gold, 20);
  world::Play(.3);
  Screen::SetSize(1920, 1080);  // a rotation moves the coins' target
  world::Frames(2);
  EXPECT_TRUE(last == 1 && !shower->object->IsActive());
}

}  // namespace
