/*
 * Drives the mission board as a player would, by pressing items, skip offers and buttons, and
 * compares what is shown with the profile behind it. The first tests cover skipping and the
 * content of the list, often by handing a prepared mission to the first item. Later ones cover the
 * button that leads to the board, changes while the board is open, closing it, and failing server
 * calls. Waiting matters throughout: Await polls for an answer from the server, while Play lets
 * animations end before something is checked.
 */
#include <set>
#include "game/profile/UserCaseData.h"
#include "game/profile/UserInventoryData.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/missions/MissionBoard.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIModule.h"
#include "ui/home/Header.h"
#include "ui/missions/MissionGift.h"
#include "ui/missions/MissionTextManager.h"
#include "ui/missions/RaceListMissionsButton.h"
#include "ui/missions/SkipPopup.h"

using namespace engine;
using namespace world;
using namespace UI::Popups;

// ---- skipping

static Ref<SkipPopup> AskToSkip(Ref<MissionItem> item) {
  item->OnSkipPressed();
  // Gives the popup time to open; the caller has to check the result, since it is empty if no
  // offer appeared.
  Play(1);
  return UIPopupManager::Instance()->GetPopupInstance<SkipPopup>(UIPopupType::Skip);
}
static void Skip(Ref<MissionItem> item) {
  // Stored before the skip, because the same item later holds the next mission and its id is the
  // sign that the skip has succeeded.
  const std::string skipped = item->MissionId();
  const Ref<SkipPopup> offer = AskToSkip(item);
  // A failure here leaves just this helper, and the calling test goes on.
  ASSERT_TRUE(offer);
  offer->OnPressSkipRace();
  EXPECT_TRUE(Await([&] { return item->MissionId() != skipped; })) << "the next mission doesn't take its place";
  // The id changes before the item has faded in again, and callers look at the item right
  // afterwards.
  Play(1);
}

TEST_F(MissionBoard, ASkippedMissionMakesRoomForTheNext) {
  const size_t count = Items().size();
  // The reference is kept across the skip: the item itself has to stay and take the next mission,
  // rather than be replaced.
  const Ref<MissionItem> place = Items()[count - 1];
  Skip(place);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Skip));
  EXPECT_EQ(Items().size(), count);
  EXPECT_TRUE(place->object->IsActive());
  // A skipped item fades out, so a value below 1 would mean that the next mission stays partly or
  // fully invisible.
  EXPECT_EQ(place->object->Get<CanvasGroup>()->Alpha(), 1);
}

TEST_F(MissionBoard, OnlyTheFirstSkipOfADayIsFree) {
  // Lists the visible parts in the order given here, so comparing the result also proves that the
  // parts not listed are hidden.
  const auto shownParts = [](Ref<SkipPopup> offer) {
    std::vector<std::string> parts;
    for (const char* part : {"FreeButton", "Free", "GoldButton", "NextFree"})
      if (offer->object->FindDescendant(part)->IsActive()) parts.push_back(part);
    return parts;
  };
  const Ref<MissionItem> item = Items()[0];
  const Ref<SkipPopup> firstOffer = AskToSkip(item);
  EXPECT_THAT(shownParts(firstOffer), testing::ElementsAre("FreeButton", "Free"));
  // Looking at the offer and closing it doesn't use the free skip; Skip asks again and accepts it.
  firstOffer->ClosePopup();
  Play(1);
  Skip(item);
  const Ref<SkipPopup> secondOffer = AskToSkip(item);
  EXPECT_THAT(shownParts(secondOffer), testing::ElementsAre("GoldButton", "NextFree"));
  EXPECT_EQ(secondOffer->object->FindDescendant("Cost")->Get<TextLabel>()->Text(), "<sprite name=Gold_Black> 5");
}

TEST_F(MissionBoard, AMissionCanBeSkippedAfterAnAttempt) {
  const Ref<MissionItem> item = Items()[0];
  const auto mission = NewDistanceMission();
  item->SetData(mission);
  // The mission is new, without an attempt.
  EXPECT_FALSE(item->object->FindDescendant("Skip")->IsActive());
  mission->IncrementAttempts();
  // The item is given the mission again after each change, so that it shows the new state.
  item->SetData(mission);
  EXPECT_TRUE(item->object->FindDescendant("Skip")->IsActive());
  EXPECT_THAT(Texts(item->object->FindDescendant("Skip")), testing::Contains(testing::StartsWith("Skip")));
  // Reaching the goal has to outweigh the attempt counted above.
  mission->SetProgress(mission->Required());
  item->SetData(mission);
  EXPECT_FALSE(item->object->FindDescendant("Skip")->IsActive()) << "a completed mission can be skipped";
}

// ---- the list

TEST_F(MissionBoard, AMissionShowsItsProgressAndRewards) {
  const Ref<MissionItem> item = Items()[0];
  const auto mission = NewDistanceMission();
  mission->SetProgress(3219);  // m; two miles
  item->SetData(mission);
  // 3219 m / 1609.344 = 2.0002 miles, which one decimal place turns into 2.0.
  EXPECT_EQ(item->object->FindDescendant("Progress")->Get<TextLabel>(Scope::Descendants)->Text(), "2.0/5.0mi");
  EXPECT_THAT(item->object->FindDescendant("Rewards")->Get<TextLabel>()->Text(),
      testing::EndsWith("<sprite name=Star> " + std::to_string(mission->GetStarsAmount())));
}

TEST_F(MissionBoard, ACompletedMissionShowsFewerDetails) {
  const Ref<MissionItem> item = Items()[0];
  const auto mission = NewDistanceMission();
  mission->SetProgress(mission->Required());
  item->SetData(mission);
  // Looks the part up again on each call, so it can be used before and after the rotation.
  const auto isShown = [&](const char* part) { return item->object->FindDescendant(part)->IsActive(); };
  EXPECT_TRUE(isShown("Claim"));
  EXPECT_FALSE(isShown("Mode"));
  EXPECT_TRUE(isShown("Objective"));
  SetPortrait(false);
  // Lets the layout react to the new orientation.
  Frames(3);
  EXPECT_FALSE(isShown("Objective")) << "the objective doesn't fit in landscape";
}

TEST_F(MissionBoard, EachMissionShowsItsModeObjectiveAndRewards) {
  // The whole list of texts is compared, so an additional, missing or reordered text fails too.
  // The campaign and upgrade missions, for example, must not show a progress such as "0/7".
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
    // The same item is used for all four missions, so a text left over from the previous one would
    // be found as well.
    Items()[0]->SetData(NewMission(id));
    EXPECT_EQ(Texts(Items()[0]->object), shownTexts);
  }
}

TEST_F(MissionBoard, ChoosingAMissionLeadsToItsRace) {
  // A reference to the profile's own pointer, so that it follows each choice; a copy would stay as
  // it was at this point.
  const Shared<MissionData>& currentMission = Storage::User().ProgressData().currentMission;
  for (const char* id : {"Campaign_Chapter01_Mission_01", "ChallengeMission_48"}) {
    const auto mission = NewMission(id);
    Items()[0]->SetData(mission);
    // The goal isn't reached, so the press chooses the mission instead of claiming it.
    Items()[0]->OnPressed();
    Play(1);
    EXPECT_EQ(currentMission, mission) << id;
    // Taken from the mission's data. With a race of its own the garage opens and the board stays
    // open; without one, neither popup may be open.
    const bool hasOwnRace = bool(mission->Mission()->race);
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid), hasOwnRace) << id;
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Missions), hasOwnRace) << id;  // a mission without its own race leads to its event
    // Closes just the garage, since the next round needs the items of the board.
    UIPopupManager::CloseAllActivePopupsOfType(UIPopupType::Garage_CarsGrid);
    Play(1);
  }
}

TEST_F(MissionBoard, TheFirstMissionOffersNotifications) {
  Storage::User().SetAge(30);
  const auto first = NewMission("Tutorial_BrakmorTakedown");
  Items()[0]->SetData(first);
  Items()[0]->OnPressed();
  Play(1);
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Tutorial_Notification));
  // The choice is held back while the offer is open and is made after it has been closed.
  EXPECT_FALSE(Storage::User().ProgressData().currentMission);
  popups->CurrentPopup()->ClosePopup();
  EXPECT_TRUE(Await([&] { return Storage::User().ProgressData().currentMission == first; }));
}

// ---- the button on the race tab

// The button that opens the board. Its badge shows the number of rewards to claim.
struct MissionsButton : MissionBoard {
  // Made after the base class has set up the player and the canvas. The search includes inactive
  // objects, so the texts are found even while they are hidden.
  Ref<UI::Home::MissionTextManager> texts = Templates::Make("home/RaceListModule", screens->Canvas()->object)
                                                ->Get<UI::Home::MissionTextManager>(Scope::Descendants, Inactive::Include);
  std::string UpdatedCount() const {
    Storage::User().OnSessionStarted();  // updates the button
    return texts->object->FindDescendant("Badge/Count")->Get<TextLabel>()->Text();
  }
};

TEST_F(MissionsButton, CountsClaimableRewards) {
  // The gift isn't ready at once, and until then the badge would not count it.
  ASSERT_TRUE(Await([] { return Storage::User().GiftsData().IsNextGiftClaimable(); }));
  EXPECT_EQ(UpdatedCount(), "1");  // a gift
  const Shared<MissionData> mission = Storage::User().MissionsData().GetMissions().at(0);
  // The profile's list shares this object, so the new progress counts without a claim or a
  // request.
  mission->SetProgress(mission->Required());
  EXPECT_EQ(UpdatedCount(), "2");  // a gift and a mission
  AwaitSuccess([](auto answer) { Storage::User().GiftsData().ClaimFreeGift(0, answer); });
  EXPECT_EQ(UpdatedCount(), "1");  // the mission; the next gift isn't ready yet
  // The full price is added, not the difference, so the case is affordable whatever the player
  // already has.
  const int stars = Storage::User().CaseData().GetNextMissionCaseStars();
  AwaitSuccess([=](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Star, stars, answer); });
  EXPECT_EQ(UpdatedCount(), "2");  // the mission, and a case for the stars
}

TEST_F(MissionsButton, AlternatesBetweenTextsIfThereIsNothingToClaim) {
  const Shared<MissionData> mission = Storage::User().MissionsData().GetMissions().at(0);
  mission->SetProgress(mission->Required());
  // This claim and the next remove both rewards that could be claimed, the gift and the completed
  // mission.
  AwaitSuccess([](auto answer) { Storage::User().GiftsData().ClaimFreeGift(0, answer); });
  AwaitSuccess([=](auto answer) { Storage::User().MissionsData().ClaimMission(mission, answer); });  // a new mission follows
  Storage::User().OnSessionStarted();
  std::set<std::string> shownTexts;
  for (double time = 0; time < 8; time += frameTime) {  // long enough for both texts
    // A text counts once it is fully opaque, so one that is still fading in or out is ignored. The
    // set drops repeated sightings.
    for (auto& text : texts->object->All<RaceModuleButtonText>(Scope::Descendants))
      if (text->GetCanvasGroup()->Alpha() == 1) shownTexts.insert(text->object->Get<TextLabel>(Scope::Descendants)->Text());
    Frames();
  }
  // A set is sorted, so this is the alphabetical order and says nothing about which text comes
  // first on the button.
  EXPECT_THAT(shownTexts, testing::ElementsAre("Earn <color=#F3BB00FF>gold</color> for special ops", "New missions"));
}

TEST_F(MissionsButton, AnnouncesNewMissionsOnlyIfThereIsRoom) {
  UserMissionsData& missions = Storage::User().MissionsData();
  AwaitSuccess([](auto answer) { Storage::User().GiftsData().ClaimFreeGift(0, answer); });
  // The round without room has to come first, because the claim in the second round frees a place
  // and isn't undone.
  for (const bool hasRoom : {false, true}) {
    if (hasRoom) AwaitSuccess([&](auto answer) { missions.ClaimMission(missions.GetMissions().at(0), answer); });
    // Clears the mark of missions that are merely unseen, such as the one that follows a claim,
    // since they could bring up the same text.
    missions.SetMissionsAsSeen();
    missions.Set("missions_canGenerate", true);  // new missions are due, as the profile stores it
    missions.LoadLocalCache();
    texts->UpdateStates();
    // Zero without room and exactly one with it, so a text shown twice fails too.
    EXPECT_EQ(std::ranges::count(Texts(texts->object), "New missions"), int(hasRoom));
  }
}

// ---- changes while the board is open

namespace {

// The board has to look the same after a change as when it is opened afterwards.
struct ChangingBoard : MissionBoard {
  // Without this wait the gift could become ready between the two snapshots and appear as a
  // difference.
  ChangingBoard() {
    // The first gift becomes available a moment after the board has opened, since the server's clock is ahead.
    EXPECT_TRUE(Await([] { return Storage::User().GiftsData().IsNextGiftClaimable(); }));
  }
  void ExpectSameWhenReopened() {
    Play(8);  // waits until all animations have ended
    // Has to be taken before Reopen, which closes this popup and lets the board reference point to
    // a new one.
    const ScreenSnapshot changed = TakeSnapshot(board->object);
    Reopen();
    // Gives the new board time to finish appearing, so that its opening animation isn't compared.
    Play(1);
    EXPECT_EQ(changed.DifferencesFrom(TakeSnapshot(board->object)), "");
  }
};

}  // namespace

TEST_F(ChangingBoard, IsUpToDateAfterAClaim) {
  CompleteAndClaim(Items()[0]);
  ExpectSameWhenReopened();
}

TEST_F(ChangingBoard, IsUpToDateAfterASkip) {
  Skip(Items()[1]);
  ExpectSameWhenReopened();
}

TEST_F(ChangingBoard, IsUpToDateAfterAGift) {
  board->object->Get<UI::MissionGift>(Scope::Descendants)->OnClaimPressed();
  EXPECT_TRUE(Await([] { return Storage::User().GiftsData().NextGiftSlot() == 1; }));
  ExpectSameWhenReopened();
}

// ---- opening and closing

// The race tab closes matchmaking even if none runs; that must not clear the chosen mission.
TEST_F(MissionBoard, TheChosenMissionIsKeptWhenMatchmakingCloses) {
  // Refers to the profile's own pointer, so the mission is chosen here without a press, and the
  // last line sees whether it was cleared.
  Shared<MissionData>& currentMission = Storage::User().ProgressData().currentMission;
  currentMission = Storage::User().MissionsData().GetMissions().at(0);
  // With an empty list of choices the final check would say nothing about the closing.
  ASSERT_TRUE(currentMission);
  // Hiding the module is what closes matchmaking. The instant transition lets the effect be
  // checked without playing a frame.
  Templates::Make("versus/VersusLoadingModule", root->Child("Canvas"))->Get<UIModule>()->SetVisible(false, Transition::Instant);
  EXPECT_TRUE(currentMission);
}

TEST_F(MissionBoard, ClosingTheBoardMarksNewMissionsAsSeen) {
  CompleteAndClaim(Items()[0]);  // a new mission follows
  // Makes sure that there is something unseen; otherwise the check after closing would prove
  // nothing.
  EXPECT_TRUE(Storage::User().MissionsData().AreAnyMissionsUnseen());
  UIPopupManager::CloseAllActivePopups();
  EXPECT_FALSE(Storage::User().MissionsData().AreAnyMissionsUnseen());
}

TEST_F(MissionBoard, AnEmptySlotShowsWhenTheNextMissionComes) {
  EXPECT_FALSE(board->object->FindDescendant("NextItem")->IsActive());
  UserMissionsData& missions = Storage::User().MissionsData();
  // Claims through the profile rather than the board, so the board has to be opened again to show
  // the free place.
  AwaitSuccess([&](auto answer) { missions.ClaimMission(missions.GetMissions().at(0), answer); });
  Reopen();
  const Ref<SceneObject> next = board->object->FindDescendant("NextItem");
  EXPECT_TRUE(Await([&] { return next->IsActive(); }));
  EXPECT_NE(next->FindDescendant("Time")->Get<TextLabel>()->Text(), "");
}

// ---- failures

TEST_F(MissionBoard, AFailureToLoadMissionsIsReported) {
  board->object->FindDescendant("CloseButton")->Get<KovraButton>()->onClick();
  // The reference turns empty once the closed popup is gone, so the next board can't be confused
  // with it.
  ASSERT_TRUE(Await([&] { return !board; }));
  UserMissionsData& missions = Storage::User().MissionsData();
  missions.Set("missions_newRefresh", int64_t(1));  // new missions were due long ago
  missions.LoadLocalCache();
  const auto missionsButton =
      Create<UIModule>("home/RaceListModule")->object->Get<UI::Home::RaceListMissionsButton>(Scope::Descendants);
  // The failure comes first, and the same button is pressed again afterwards, so it must still
  // work after a failed attempt.
  for (const bool isServed : {false, true}) {
    if (isServed) AllowServerCalls();
    else BlockServerCalls();
    missionsButton->OpenBoard();
    EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(isServed ? UIPopupType::Missions : UIPopupType::Message); }));
    Play(1);
    // Checked in both rounds, since a spinner left behind by the failed request would stay on the
    // screen.
    EXPECT_FALSE(UI::Spinner::IsVisible()) << isServed;
    CloseAllPopups();
  }
}

TEST_F(MissionBoard, SkippingWithoutEnoughGoldOffersToGetSome) {
  const int all = Storage::User().Gold();
  // Takes the whole balance: 120 gold, for instance, change by -120 to 0, so even the smallest
  // price is too high.
  AwaitSuccess([=](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, -all, answer); });
  const Shared<MissionData> skippedMission = Items()[0]->Mission();
  AwaitSuccess(
      [=](auto answer) { Storage::User().MissionsData().SpendMissionSkip(skippedMission, answer); });  // the free one of the day
  // Read after the free skip, so it names the mission that must still be in place when the paid
  // skip has been refused.
  const std::string next = Items()[0]->MissionId();
  const auto skipOffer = SkipPopup::ShowSkipPopup(skippedMission, {});
  Play(1);
  skipOffer->object->FindDescendant("GoldButton")->Get<KovraButton>()->onClick();
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::Contains("Not Enough Gold"));
  EXPECT_EQ(skippedMission->Mission()->id, next);
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

// A mission whose goal is reached, but which isn't claimed yet.
struct CompletedMission : MissionBoard {
  // Declared before the mission, which is initialised from it; members are initialised in the
  // order of their declaration.
  const Ref<MissionItem> item = Items()[0];
  const Shared<MissionData> mission = item->Mission();
  CompletedMission() { mission->SetProgress(mission->Required()); }
  // Both presses fall into the same frame, so the second comes before the server has answered the
  // first.
  void PressTwice() {  // like an impatient player
    for (int i = 0; i < 2; ++i) item->OnPressed();
  }
  // Looks before it advances, so coins that already fly are found without playing a frame. If none
  // fly, the given number of frames has passed on return, which makes a false result cover that
  // whole time.
  static bool AreCoinsFlyingWithin(int frames) {
    for (int frame = 0; frame < frames; ++frame) {
      if (UI::Header::AreCoinsFlying()) return true;
      Frames();
    }
    return false;
  }
};

TEST_F(CompletedMission, StaysAndBringsNothingIfTheClaimFails) {
  BlockServerCalls();
  PressTwice();
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  EXPECT_FALSE(AreCoinsFlyingWithin(50));
  EXPECT_TRUE(item->object->IsActive());
  // Together with the line above this shows that the item is fully visible again and can be
  // pressed once more.
  EXPECT_EQ(item->object->Get<CanvasGroup>()->Alpha(), 1);
}

TEST_F(CompletedMission, CanBeClaimedAfterAFailure) {
  BlockServerCalls();
  PressTwice();
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  // Closes just the message, so that the board and the item stay for the second attempt.
  UIPopupManager::CloseAllActivePopupsOfType(UIPopupType::Message);
  AllowServerCalls();
  PressTwice();
  // The failed attempt must not leave the item waiting for an answer, or these presses would have
  // no effect.
  EXPECT_TRUE(Await([&] { return mission->IsClaimed(); }));
  EXPECT_TRUE(AreCoinsFlyingWithin(50));
  // If the second press sent a claim of its own and the server refused it, the message would
  // appear again.
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message));
}
