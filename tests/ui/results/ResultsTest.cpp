#include <set>
#include "engine/interface/Controls.h"
#include "engine/interface/Pointer.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/TakedownScores.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/results/Results.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "ui/results/CurrencyShowerController.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;
using KovraEngine::DriftCar;
using UI::GameEndScreen;

namespace {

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
  const auto bottomEdge = [&] {
    const Ref<RectTransform> earnings = module->object->FindDescendant("BonusesContainer")->Get<RectTransform>();
    return earnings->ToScreen()(earnings->Rect().min).y;
  };
  world::Play(1.3f);
  const float bottomBeforeDialogue = bottomEdge();
  world::Play(5);
  EXPECT_NEAR(bottomEdge(), bottomBeforeDialogue, 1);
  const Ref<RectTransform> speaker = module->object->FindDescendant("ConvoPlace")->Get<RectTransform>();
  EXPECT_GT(bottomBeforeDialogue, speaker->ToScreen()(speaker->Rect().max).y);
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
      const auto conversation = popups->CurrentPopup().As<UI::Popups::ConversationPopup>();
      if (!conversation || conversation->object->Get<CanvasGroup>()->Alpha() <= 0) continue;
      const Vector3 place = conversation->currentPanel->repositionPanel->Position();
      places.insert({int(place.x), int(place.y)});
    }
    EXPECT_EQ(places.size(), 1);
    const Ref<SceneObject> dialoguePlace = module->object->FindDescendant("ConvoPlace");
    EXPECT_NEAR(float(places.begin()->second), dialoguePlace->Transform()->Position().y, 3);
    Screen::SetSize(isOfMission ? 1080 : 1920, isOfMission ? 1920 : 1080);  // rotates the device
    world::Play(1);
    const auto conversation = popups->CurrentPopup().As<UI::Popups::ConversationPopup>();
    EXPECT_LT(Distance(conversation->currentPanel->repositionPanel->Position(), dialoguePlace->Transform()->Position()), 3);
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
    void (*setGoal)(DRace& race);
    int racers;
    const char* shown;
  } races[] = {{[](DRace& race) { race.requiredPlacement = 1; }, 4, "Position | DNF red | icon/close red | Your time | DNF red"},
      {[](DRace& race) { race.requiredTakedowns = 3; }, 1, "Your time | 01:00.00 red | Takedowns | DNF red | icon/close red"},
      {[](DRace& race) { race.requiredAirTime = 12; }, 1, "Your time | 0.00 red | Target time | DNF red | icon/close red"},
      {[](DRace& race) { race.timeLimit = 90; }, 1, "Your time | 01:00.00 red | Target time | DNF red | icon/close red"},
      {[](DRace& race) { race.raceMode = DRace::eRaceMode::Survival; }, 1,
          "Your time | 01:00.00 | Survival | Lost red | icon/close red"}};
  for (auto& [setGoal, racers, shown] : races) {
    DRace run;
    setGoal(run);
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

TEST_F(Results, ExplainWhyARaceWasLost) {
  for (const auto& [loseRace, expectedReason] :
      std::vector<std::pair<void (*)(DRace&), const char*>>{{[](DRace& run) {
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
    loseRace(run);
    EXPECT_TRUE(LevelGoalCheck::IsLevelFailed());
    Finish(4, false);
    EXPECT_THAT(Texts(), testing::HasSubstr(expectedReason));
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
    void (*setGoal)(DRace& race);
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
  for (auto& [setGoal, whenWon, whenLost] : races)
    for (const bool won : {true, false}) {
      if (!won && !whenLost) continue;
      DRace run;
      setGoal(run);
      Begin(run);
      for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterTakedown();
      Finish(0, won, 1);
      EXPECT_NE(module->object->FindDescendant("ButtonRetry")->IsActive(), won) << "a won mission can't be retried";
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
  EXPECT_EQ(ResultText("RaceResultTargetTime"), "12.00");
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
    EXPECT_EQ(ResultText("RaceResultVersusPoints"), points);
    EXPECT_EQ(ResultText("RaceResultPosition"), ordinal);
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
  EXPECT_EQ(ResultText("RaceResultPosition"), "2nd");
  EXPECT_TRUE(module->object->FindDescendant("RaceResultPosition")->IsActive());
  EXPECT_FALSE(module->object->FindDescendant("RaceResultVersusPoints")->IsActive());
  const auto dialogue = UIPopupManager::Instance()->GetPopupInstance<UI::Popups::ConversationPopup>(UIPopupType::Conversation);
  EXPECT_EQ(dialogue->ConvoData(), Data_UI::TutorialPopup().Tutorial_VersusEnd())
      << "second place isn't praised as a first victory";
  module->object->FindDescendant("ButtonRetry")->Get<KovraButton>()->onClick();
  world::Play(1);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Conversation)) << "the dialogue closes when the car selection opens";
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
    EXPECT_EQ(ResultText("RaceResultTakedownPoints"), "1,200");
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
    EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car)) << "retry opens the car selection";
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
  EXPECT_FALSE(module->object->FindDescendant("ButtonRetry")->IsActive()) << "no retry after the end of the round";
}

// The round may end while the player drives.
TEST_F(Results, TheEndOfTheRoundIsAnnounced) {
  StartDailyRun(Data_Gameplay::Challenges().Daily_Distance());
  Go(UIScreenType::Game);
  Storage::User().ProgressData().raceEndedByGracePeriod = true;
  EndRace(0, false, 1);
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  EXPECT_THAT(Interface::Texts(popups->CurrentPopup()->object), testing::Contains("Round ended"));
  EXPECT_TRUE(UIScreenManager::GetScreen(UIScreenType::Game)) << "the race stays visible behind the results";
  const Ref<SceneObject> screen = UIScreenManager::GetCurrentScreenInstance()->object;
  EXPECT_FALSE(screen->FindDescendant("ButtonRetry")->IsActive());
  EXPECT_FALSE(Storage::User().ProgressData().raceEndedByGracePeriod) << "the flag is reset for the next round";
  EXPECT_GT(screen->FindDescendant("Background")->Get<CanvasGroup>()->Alpha(), .5f) << "the background is darkened";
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
  const auto dialogue = popups->CurrentPopup().As<UI::Popups::ConversationPopup>();
  ASSERT_TRUE(dialogue);
  EXPECT_EQ(Shown(dialogue->object),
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
    shower->StartShower(currency, amount,
        {.startPosition = {0, 0}, .endPosition = {500, 900}, .withTextAnimation = true, .OnCoinReachedDestination = land});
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
  EXPECT_EQ(last, 1);
  EXPECT_FALSE(shower->object->IsActive());
}

}  // namespace
