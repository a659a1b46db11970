#include <set>
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/missions/MissionBoard.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIModule.h"
#include "ui/home/Header.h"
#include "ui/missions/MissionGift.h"
#include "ui/missions/MissionItem.h"
#include "ui/missions/MissionPopup.h"
#include "ui/missions/MissionTextManager.h"
#include "ui/missions/RaceListMissionsButton.h"
#include "ui/missions/SkipPopup.h"

using namespace engine;
using namespace world;
using namespace UI::Popups;

TEST_F(MissionBoard, ASkippedMissionMakesRoomForTheNext) {
  const size_t count = Items().size();
  ASSERT_GT(count, 0u);
  const Ref<MissionItem> place = Items()[count - 1];
  const std::string skipped = place->MissionId();
  place->OnSkipPressed();
  const auto skipOffer = popups->ActivePopups().back().As<SkipPopup>();
  ASSERT_TRUE(skipOffer);
  const auto isShown = [](Ref<SkipPopup> popup, const char* part) { return popup->object->FindDescendant(part)->IsActive(); };
  EXPECT_TRUE(isShown(skipOffer, "FreeButton"));
  EXPECT_FALSE(isShown(skipOffer, "GoldButton"));
  EXPECT_TRUE(isShown(skipOffer, "Free"));
  EXPECT_FALSE(isShown(skipOffer, "NextFree"));
  Play(1);
  skipOffer->OnPressSkipRace();  // the first one of a day is free
  EXPECT_TRUE(Await([&] { return !skipOffer; }));
  EXPECT_TRUE(Await([&] { return place->MissionId() != skipped; }));
  Play(1);
  EXPECT_EQ(Items().size(), count);
  EXPECT_TRUE(place->object->IsActive());
  EXPECT_EQ(place->object->Get<CanvasGroup>()->Alpha(), 1);  // and fully visible
  place->OnSkipPressed();
  EXPECT_EQ(popups->CurrentPopup()->object->FindDescendant("Cost")->Get<TextLabel>()->Text(), "<sprite name=Gold_Black> 5")
      << "the second skip of a day costs gold";
  const auto next = popups->CurrentPopup().As<SkipPopup>();
  EXPECT_FALSE(isShown(next, "FreeButton"));
  EXPECT_TRUE(isShown(next, "GoldButton"));
  EXPECT_FALSE(isShown(next, "Free"));
  EXPECT_TRUE(isShown(next, "NextFree"));
}

TEST_F(MissionBoard, AMissionShowsItsProgressAndCanBeSkippedAfterAnAttempt) {
  const Ref<MissionItem> item = Items()[0];
  const auto isSkippable = [&] { return item->object->FindDescendant("Skip")->IsActive(); };
  Row<DMission> drive;
  for (const Row<DMission> row : Data_Missions::RandomMissions())
    if (row->condition == DMission::eGoalCondition::DistanceDriven && !row->singleRaceGoal) drive = row;
  const auto mission = MakeShared<MissionData>(1, drive, 1, 0.f);
  mission->SetProgress(3219);  // m
  item->SetData(mission);
  EXPECT_EQ(item->object->FindDescendant("Progress")->Get<TextLabel>(Scope::Descendants)->Text(), "2.0/5.0mi");
  EXPECT_THAT(item->object->FindDescendant("Rewards")->Get<TextLabel>()->Text(),
      testing::EndsWith("<sprite name=Star> " + std::to_string(mission->GetStarsAmount())));
  EXPECT_FALSE(isSkippable());
  mission->IncrementAttempts();
  item->SetData(mission);
  EXPECT_TRUE(isSkippable());
  EXPECT_THAT(Texts(item->object->FindDescendant("Skip")), testing::Contains(testing::StartsWith("Skip")));

  // A completed mission shows fewer details, and in landscape no objective.
  const auto isShown = [&](const char* part) { return item->object->FindDescendant(part)->IsActive(); };
  mission->SetProgress(mission->Required());
  item->SetData(mission);
  EXPECT_TRUE(isShown("Objective"));
  EXPECT_TRUE(isShown("Claim"));
  EXPECT_FALSE(isShown("Mode"));
  EXPECT_FALSE(isSkippable());
  for (const bool isPortrait : {false, true}) {
    Screen::SetDeviceSize(isPortrait ? 1080 : 1920, isPortrait ? 1920 : 1080);
    Frames(3);
    EXPECT_EQ(isShown("Objective"), isPortrait);
  }
}

TEST_F(MissionBoard, ChoosingAMissionLeadsToItsRace) {
  const Shared<MissionData>& currentMission = Storage::User().ProgressData().currentMission;
  for (const char* id : {"Campaign_Chapter01_Mission_01", "ChallengeMission_48"}) {
    const auto mission = MakeShared<MissionData>(1, DMission::GetMission(id), 1, 0.f);
    Items()[0]->SetData(mission);
    Items()[0]->OnPressed();
    Play(1);
    EXPECT_EQ(currentMission, mission) << id;
    const bool hasOwnRace = bool(mission->Mission()->race);
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid), hasOwnRace) << id;
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Missions), hasOwnRace) << id;  // otherwise it leads to the event
    UIPopupManager::CloseAllActivePopupsOfType(UIPopupType::Garage_CarsGrid);
    Play(1);
  }
}

TEST_F(MissionBoard, TheFirstMissionOffersNotifications) {
  Storage::User().SetAge(30);
  const auto first = MakeShared<MissionData>(1, DMission::GetMission("Tutorial_BrakmorTakedown"), 1, 0.f);
  Items()[0]->SetData(first);
  Items()[0]->OnPressed();
  Play(1);
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Tutorial_Notification));
  EXPECT_FALSE(Storage::User().ProgressData().currentMission);
  popups->CurrentPopup()->ClosePopup();
  EXPECT_TRUE(Await([&] { return Storage::User().ProgressData().currentMission == first; }));
}

TEST_F(MissionBoard, TheMissionsButtonCountsClaimableRewards) {
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto missionTexts = list->Get<UI::Home::MissionTextManager>(Scope::Descendants, Inactive::Include);
  EXPECT_TRUE(Await([&] {
    missionTexts->UpdateStates();
    return missionTexts->object->FindDescendant("Badge")->IsSwitchedOn();
  })) << "a gift can be claimed";
  const Ref<TextLabel> count = missionTexts->object->FindDescendant("Badge/Count")->Get<TextLabel>();
  EXPECT_EQ(count->Text(), "1");
  const Shared<MissionData> mission = Storage::User().MissionsData().GetMissions().at(0);
  mission->SetProgress(mission->Required());
  Storage::User().OnSessionStarted();
  EXPECT_EQ(count->Text(), "2") << "the count is updated when the profile changes";
  const auto recount = [&] {
    Storage::User().OnSessionStarted();
    return count->Text();
  };
  AwaitAnswer([](auto answer) { Storage::User().GiftsData().ClaimFreeGift(0, answer); });
  EXPECT_EQ(recount(), "1") << "the next gift isn't ready yet";
  const int stars = Storage::User().CaseData().GetNextMissionCaseStars();
  AwaitAnswer([=](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Star, stars, answer); });
  EXPECT_EQ(recount(), "2") << "the stars have earned a case";

  // With nothing to claim, the button alternates between texts about what to do next.
  AwaitAnswer([=](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Star, -stars, answer); });
  AwaitAnswer([=](auto answer) { Storage::User().MissionsData().ClaimMission(mission, answer); });
  Storage::User().OnSessionStarted();
  std::set<std::string> shownTexts;
  for (int i = 0; i < 400; ++i) {
    for (auto& text : missionTexts->object->All<RaceModuleButtonText>(Scope::Descendants))
      if (text->GetCanvasGroup()->Alpha() == 1) shownTexts.insert(text->object->Get<TextLabel>(Scope::Descendants)->Text());
    Frames();
  }
  EXPECT_THAT(shownTexts, testing::ElementsAre("Earn <color=#F3BB00FF>gold</color> for special ops", "New missions"));
}

TEST_F(MissionBoard, NewMissionsAreAnnouncedOnlyIfThereIsRoom) {
  UserMissionsData& missions = Storage::User().MissionsData();
  AwaitAnswer([](auto answer) { Storage::User().GiftsData().ClaimFreeGift(0, answer); });
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto missionTexts = list->Get<UI::Home::MissionTextManager>(Scope::Descendants, Inactive::Include);
  for (const bool hasRoom : {false, true}) {
    if (hasRoom) AwaitAnswer([&](auto answer) { missions.ClaimMission(missions.GetMissions().at(0), answer); });
    missions.SetMissionsAsSeen();
    missions.Set("missions_canGenerate", true);  // new missions are due
    missions.LoadLocalCache();
    missionTexts->UpdateStates();
    EXPECT_EQ(std::ranges::count(Texts(missionTexts->object), "New missions"), int(hasRoom));
  }
}

TEST_F(MissionBoard, EachMissionShowsItsModeObjectiveAndRewards) {
  for (const auto& [id, shownTexts] : std::vector<std::pair<const char*, std::vector<std::string>>>{
           {"Campaign_Chapter01_Mission_01",
               {"Takedown", "DURADIZEVA #1", "Take down <b>2</b> derby cars at the refinery",
                   "<sprite name=Gold> 5   <sprite name=Star> 10"}},
           {"ChallengeMission_48",
               {"RAMPAGE Event", "SEEING RED II", "Get <b>7</b> takedowns while rampaging", "0/7", "<sprite name=Star> 15", "10"}},
           {"VersusMission_01",
               {"VERSUS", "EARN RESPECT", "Earn <b>200</b> Respect in Versus", "0/200",
                   "<sprite name=Gold> 5   <sprite name=Star> 10"}},
           {"UpgradeMission_01",
               {"All race modes", "MORE POWER", "Upgrade one of your cars", "<sprite name=Gold> 5   <sprite name=Star> 10"}}}) {
    Items()[0]->SetData(MakeShared<MissionData>(1, DMission::GetMission(id), 1, 0.f));
    EXPECT_EQ(Texts(Items()[0]->object), shownTexts);
  }
}

TEST_F(MissionBoard, LooksTheSameAfterAChangeAsWhenReopened) {
  EXPECT_TRUE(Await([] { return Storage::User().GiftsData().IsNextGiftClaimable(); }));  // the server's clock is a moment ahead
  const auto claim = [&] {
    const Shared<MissionData> mission = Items()[0]->Mission();
    mission->SetProgress(mission->Required());
    Items()[0]->SetData(mission);
    Items()[0]->OnPressed();
    EXPECT_TRUE(Await([&] { return mission->IsClaimed(); }));
  };
  const auto skip = [&] {
    const Ref<MissionItem> place = Items()[1];
    const std::string skipped = place->MissionId();
    place->OnSkipPressed();
    Play(1);
    popups->ActivePopups().back().As<SkipPopup>()->OnPressSkipRace();
    EXPECT_TRUE(Await([&] { return place->MissionId() != skipped; }));
  };
  const auto takeGift = [&] {
    board->object->Get<UI::MissionGift>(Scope::Descendants)->OnClaimPressed();
    EXPECT_TRUE(Await([&] { return Storage::User().GiftsData().NextGiftSlot() == 1; }));
  };
  for (const auto& [what, change] :
      std::vector<std::pair<const char*, std::function<void()>>>{{"claimed", claim}, {"skipped", skip}, {"gift", takeGift}}) {
    change();
    Play(8);
    const ScreenSnapshot after = TakeSnapshot(board->object);
    UIPopupManager::CloseAllActivePopups();
    Play(1);
    board = MissionPopup::ShowMissionsPopup({});
    EXPECT_TRUE(Await([&] { return !Items().empty(); }));
    Play(1);
    EXPECT_EQ(after.DifferencesFrom(TakeSnapshot(board->object)), "") << what;
  }
}

// The race tab closes matchmaking even if none runs; that must not clear the chosen mission.
TEST_F(MissionBoard, TheChosenMissionIsKeptWhenMatchmakingCloses) {
  Shared<MissionData>& currentMission = Storage::User().ProgressData().currentMission;
  currentMission = Storage::User().MissionsData().GetMissions().at(0);
  ASSERT_TRUE(currentMission);
  Templates::Make("versus/VersusLoadingModule", root->Child("Canvas"))->Get<UIModule>()->SetVisible(false, Transition::Instant);
  EXPECT_TRUE(currentMission);
}

TEST_F(MissionBoard, ClosingTheBoardMarksNewMissionsAsSeen) {
  const Shared<MissionData> done = Items()[0]->Mission();
  done->SetProgress(done->Required());
  Items()[0]->OnPressed();
  ASSERT_TRUE(Await([&] { return done->IsClaimed(); }));
  EXPECT_TRUE(Storage::User().MissionsData().AreAnyMissionsUnseen());
  UIPopupManager::CloseAllActivePopups();
  EXPECT_FALSE(Storage::User().MissionsData().AreAnyMissionsUnseen());
}

TEST_F(MissionBoard, AnEmptySlotShowsWhenTheNextMissionComes) {
  EXPECT_FALSE(board->object->FindDescendant("NextItem")->IsActive());
  UserMissionsData& missions = Storage::User().MissionsData();
  bool isClaimed = false;
  missions.ClaimMission(missions.GetMissions().at(0), delegateLoaded(this, [&](Row<DServerCall>, int) { isClaimed = true; }));
  ASSERT_TRUE(Await([&] { return isClaimed; }));
  UIPopupManager::CloseAllActivePopups();
  Play(1);
  board = MissionPopup::ShowMissionsPopup({});
  const Ref<SceneObject> next = board->object->FindDescendant("NextItem");
  EXPECT_TRUE(Await([&] { return next->IsActive(); }));
  EXPECT_NE(next->FindDescendant("Time")->Get<TextLabel>()->Text(), "");
}

TEST_F(MissionBoard, AFailureToLoadMissionsIsReported) {
  board->object->FindDescendant("CloseButton")->Get<KovraButton>()->onClick();
  ASSERT_TRUE(Await([&] { return !board; }));
  UserMissionsData& missions = Storage::User().MissionsData();
  missions.Set("missions_newRefresh", int64_t(1));  // new ones were due long ago
  missions.LoadLocalCache();
  const auto missionsButton =
      Create<UIModule>("home/RaceListModule")->object->Get<UI::Home::RaceListMissionsButton>(Scope::Descendants);
  for (const bool isServed : {false, true}) {
    ServerCallFiltering::MAX_QUERIES = isServed ? 40 : 0;
    missionsButton->OpenBoard();
    EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(isServed ? UIPopupType::Missions : UIPopupType::Message); }));
    Play(1);
    EXPECT_FALSE(UI::Spinner::IsVisible()) << isServed;
    UIPopupManager::CloseAllActivePopups();
    Play(1);
  }
}

TEST_F(MissionBoard, SkippingWithoutEnoughGoldOffersToGetSome) {
  const int all = Storage::User().Gold();
  AwaitAnswer([=](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, -all, answer); });
  const Shared<MissionData> skippedMission = Items()[0]->Mission();
  AwaitAnswer(
      [=](auto answer) { Storage::User().MissionsData().SpendMissionSkip(skippedMission, answer); });  // the free one of the day
  const std::string next = Items()[0]->MissionId();
  const auto skipOffer = SkipPopup::ShowSkipPopup(skippedMission, {});
  Play(1);
  skipOffer->object->FindDescendant("GoldButton")->Get<KovraButton>()->onClick();
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::Contains("Not Enough Gold"));
  EXPECT_EQ(skippedMission->Mission()->id, next);
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

TEST_F(MissionBoard, AMissionThatCannotBeClaimedStaysAndBringsNothing) {
  const Ref<MissionItem> item = Items()[0];
  const Shared<MissionData> mission = item->Mission();
  mission->SetProgress(mission->Required());
  for (const bool isServed : {false, true}) {
    ServerCallFiltering::MAX_QUERIES = isServed ? 40 : 0;  // maximum number of calls; 0 refuses them all
    for (int i = 0; i < 2; ++i) item->OnPressed();         // an impatient player presses twice
    EXPECT_TRUE(Await([&] { return isServed ? mission->IsClaimed() : popups->IsPopupOpen(UIPopupType::Message); }));
    bool areCoinsFlying = false;
    for (int frame = 0; frame < 50; ++frame) {
      areCoinsFlying |= UI::Header::AreCoinsFlying();
      Frames();
    }
    EXPECT_EQ(areCoinsFlying, isServed);
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Message), !isServed);
    EXPECT_EQ(item->object->IsActive() && item->object->Get<CanvasGroup>()->Alpha() == 1, !isServed);
    UIPopupManager::CloseAllActivePopupsOfType(UIPopupType::Message);
  }
}
