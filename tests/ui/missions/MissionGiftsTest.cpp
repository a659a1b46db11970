// Gifts, cards and cases on the mission board.
#include <set>
#include "core/UnbiasedTime.h"
#include "engine/core/Value.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/store/DFreeGift.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/RefusingServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/OwnCar.h"
#include "tests/ui/missions/MissionBoard.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIModule.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/missions/MissionGift.h"
#include "ui/missions/MissionPopup.h"
#include "ui/missions/RaceListMissionsButton.h"

using namespace engine;
using namespace world;
using namespace UI::Popups;

namespace {

struct MissionCase : MissionBoard {
  // Initialised after the base class has signed the player in and before the constructor below
  // changes the stars.
  int cost = Storage::User().CaseData().GetNextMissionCaseStars();  // stars

  // Gives the player one star less than the next case costs.
  MissionCase() {
    // With a cost of 30 and 4 stars this is 30 - 1 - 4 = 25, which leaves the player with 29. It
    // is negative if the player already has more than that.
    const int missing = cost - 1 - Storage::User().Stars();
    AwaitSuccess([=](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Star, missing, answer); });
    // The base class opened the board before the stars changed.
    Reopen();
  }
};

}  // namespace

TEST_F(MissionCase, ShowsHowManyStarsItCosts) {
  EXPECT_FALSE(Shows("ClaimCase"));
  ASSERT_TRUE(Shows("Stars"));
  // For a cost of 30 the label has to read "29/30".
  EXPECT_EQ(board->object->FindDescendant("Stars")->Get<TextLabel>(Scope::Descendants)->Text(),
      std::to_string(cost - 1) + "/" + std::to_string(cost));
}

TEST_F(MissionCase, ShowsItsContentsWhenPressedTooEarly) {
  board->object->FindDescendant("CaseImage")->Get<KovraButton>()->onClick();
  Play(.5);
  const auto tooltip = SceneObject::FindInScenes<UI::CaseInfoTooltip>();
  ASSERT_TRUE(tooltip);
  EXPECT_TRUE(tooltip->object->IsActive());
}

TEST_F(MissionCase, CanBeOpenedOnceTheStarsHaveLanded) {
  const Shared<MissionData> mission = Items()[0]->Mission();
  // One star is missing, so a reward of a single star is already enough to pay for the case.
  const int wonStars = mission->GetStarsAmount();
  CompleteAndClaim(Items()[0]);
  // The button appears some time after the claim, so it is awaited; it takes the place of the star
  // display.
  EXPECT_TRUE(Await([&] { return Shows("ClaimCase"); }));
  EXPECT_FALSE(Shows("Stars"));
  board->object->FindDescendant("ClaimCase")->Get<KovraButton>()->onClick();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  const int starsBefore = cost - 1;
  // With a cost of 30 and a reward of 10 stars, 29 + 10 - 30 = 9 stars remain.
  EXPECT_EQ(Storage::User().Stars(), starsBefore + wonStars - cost);
}

// ---- gifts

// Sets the time from which the next three gifts are available. The game reads it from the profile's storage.
static void SetGiftsReset(int64_t time) {
  UserGiftsData& gifts = Storage::User().GiftsData();
  gifts.Set("gifts_reset", time);
  // Has to follow the line above, since it reads the stored value back into the gifts' data.
  gifts.LoadLocalCache();
}

TEST_F(MissionBoard, OpensEvenIfGiftsCannotBeLoaded) {
  // Otherwise the board opened by the fixture would already satisfy the check for an open board
  // below.
  CloseAllPopups();
  SetGiftsReset(1);  // ticks: long ago
  Play(3);           // minimum time since the last request
  const RefusingServer refusing;
  // Set after the fixture has signed in and loaded its data, so the refusal meets just the
  // requests that opening the board makes.
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  // Goes through the button as a player does, while the fixture's Open shows the popup directly.
  Create<UIModule>("home/RaceListModule")->object->Get<UI::Home::RaceListMissionsButton>(Scope::Descendants)->OpenBoard();
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Missions); }));
  // Shows that the gifts were really requested. Without this check the test would also pass if the
  // button had sent nothing.
  EXPECT_TRUE(logged.Has("giftsGet"));
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

TEST_F(MissionBoard, GiftsComeOneAfterAnother) {
  const auto gifts = board->object->All<UI::MissionGift>(Scope::Descendants);
  // Describes the gifts from left to right by the first state that fits: ready, claimed, counting
  // down, or later. Counting down needs both the moving border and the time to be visible.
  const auto states = [&] {
    std::vector<std::string> names;
    for (auto& gift : gifts) {
      const auto isShown = [&](const char* part) { return gift->object->FindDescendant(part)->IsActive(); };
      const bool isReady = gift->object->Get<KovraButton>()->IsInteractable();
      // Checks both directions: a ready gift has to pulse, and the others have to be still. This
      // runs on each call, including those that Await makes while it polls.
      EXPECT_EQ(Tween::IsTweening(gift->RectTransform()), isReady) << "another gift pulses than the one that is ready";
      if (isReady) names.push_back("ready");
      else if (isShown("Claimed")) names.push_back("claimed");
      else names.push_back(isShown("Ants") && isShown("Time") ? "counts down" : "later");
    }
    return names;
  };
  EXPECT_TRUE(Await([&] { return states().front() == "ready"; }));
  EXPECT_THAT(states(), testing::ElementsAre("ready", "later", "later"));
  gifts[0]->OnClaimPressed();
  EXPECT_TRUE(Await([&] { return Storage::User().GiftsData().NextGiftSlot() == 1; }));
  // The condition above looks at the profile, not at the board, so the board gets two frames to
  // follow.
  Frames(2);
  EXPECT_THAT(states(), testing::ElementsAre("claimed", "counts down", "later"));
  EXPECT_THAT(gifts[1]->object->FindDescendant("Time")->Get<TextLabel>()->Text(), testing::HasSubstr("H"));
}

TEST_F(MissionBoard, NewGiftsAreHiddenUntilTheyAreDue) {
  CloseAllPopups();
  // The time is in ticks. Three seconds leave room to see the covered gifts and are short enough
  // to wait for.
  SetGiftsReset(UnbiasedTime::Now() + 3 * Clock::TicksPerSecond);
  // Open would first wait for the missions to appear, and that wait could use up the three
  // seconds.
  board = MissionPopup::ShowMissionsPopup({});
  const auto isCovered = [&] { return board->object->FindDescendant("Gift1")->FindDescendant("Question")->IsActive(); };
  EXPECT_TRUE(isCovered());
  EXPECT_TRUE(Shows("NextGifts"));
  EXPECT_TRUE(Await([&] { return !isCovered(); }));
  EXPECT_FALSE(Shows("NextGifts"));
}

TEST_F(MissionBoard, EachGiftShowsItsContents) {
  struct Contents {
    // Both kinds default to None, so a row that names one of them clears the other when it is
    // copied into the gift. Without this the card in the last row would still be accompanied by
    // the stars of the row before.
    eCurrencyType currency = eCurrencyType::None;
    eRarity card = eRarity::None;
    const char* picture;
  };
  const Contents possibleContents[] = {{.currency = eCurrencyType::Gold, .picture = "icon/gold"},
      {.currency = eCurrencyType::Cash, .picture = "icon/cash"}, {.currency = eCurrencyType::Star, .picture = "icon/star"},
      {.card = eRarity::Common, .picture = "icon/card"}};
  DFreeGift& gift = *Storage::User().GiftsData().CurrentGifts();  // the row of the data sheets that the board shows
  // Set once, because the same amount is expected for currencies and for cards.
  gift.amount1 = 7;
  for (const auto& [currency, card, picture] : possibleContents) {
    gift.currency1 = currency;
    gift.upgradeCard1 = card;
    Reopen();
    const Ref<SceneObject> first = board->object->FindDescendant("Gift1");
    EXPECT_EQ(first->FindDescendant("Picture")->Get<Image>()->Sprite(), picture);
    EXPECT_EQ(first->FindDescendant("Amount")->Get<TextLabel>()->Text(), "7");
  }
}

// The first gift of a day is never a case or a card. So the next two tests let the player claim the usual gift, which the server
// accepts, and change its contents before the answer arrives.
TEST_F(MissionBoard, AGiftsCaseIsOpenedAtOnce) {
  // Any case that the server knows
  AwaitSuccess([](auto answer) { Storage::User().CaseData().SetCaseAsPending(eCaseType::UpdateApp, answer); });
  board->object->Get<UI::MissionGift>(Scope::Descendants)->OnClaimPressed();  // sends the claim
  // The case was made pending above, so the profile already holds it when the claim is answered.
  const Row<DCase> pendingCase = Storage::User().CaseData().GetNextPendingInstantCase()->Case;
  Storage::User().GiftsData().CurrentGifts()->case1 = pendingCase;  // the claimed gift now contains this case
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
}

TEST_F(MissionBoard, ACardFromAGiftIsShown) {
  OwnCar(R"({"name": "civic"})");
  board->object->Get<UI::MissionGift>(Scope::Descendants)->OnClaimPressed();  // sends the claim
  DFreeGift& gift = *Storage::User().GiftsData().CurrentGifts();
  // Removes the usual currency, so that the card is the gift's content.
  gift.currency1 = eCurrencyType::None;
  gift.upgradeCard1 = Data_Cars::car().civic()->rarity;
  gift.amount1 = 7;
  // Comes after the changes to the row, since the card is generated from them.
  gift.GenerateCardReward(0);
  const Ref<SceneObject> card = board->object->FindDescendant("Won");
  // The card grows while it appears; a scale of 1 means that it has its full size.
  EXPECT_TRUE(Await([&] { return card->IsActive() && card->Transform()->LocalScale().x == 1; }));
  EXPECT_THAT(Texts(card), testing::Contains("x7"));
  Play(3);
  EXPECT_FALSE(card->IsActive());
  EXPECT_FALSE(gift.GetGeneratedCardReward()) << "the card is shown again with the next gift";
}

// No card is skipped, even if the player claims a mission before the card of the previous mission has been shown.
TEST_F(MissionBoard, EachWonCardIsShown) {
  const Row<DCar> ownedCar = Data_Cars::car().civic();
  OwnCar(R"({"name": "civic"})");
  std::set<std::string> won, seen;
  for (const size_t i : {0, 1}) {
    const Shared<MissionData> mission = Items()[i]->Mission();
    DMission& row = *mission->Mission();
    row.cardsRarity = ownedCar->rarity;
    // Equal bounds leave nothing to chance: the first mission brings 2 cards and the second 3, so
    // the expected texts are "x2" and "x3".
    row.cardsMin = row.cardsMax = 2 + int(i);
    mission->SetProgress(mission->Required());
    won.insert("x" + std::to_string(mission->GetCardsAmount()));
    Items()[i]->OnPressed();
    EXPECT_TRUE(Await([&] { return mission->IsClaimed(); }));
    // Shorter than the time a card needs, so the second claim begins while the first card is still
    // due or on show.
    Play(.5);
  }
  // Equal texts would collapse into one entry of the set, and a skipped card would go unnoticed.
  ASSERT_EQ(won.size(), 2u);
  const Ref<SceneObject> card = board->object->FindDescendant("Won");
  // Looks at the card about 40 times, so a card has to keep its full size for at least .2 s to be
  // sure of being seen.
  for (double time = 0; time < 8; time += .2) {  // s; enough for both cards
    if (card->IsActive() && card->Transform()->LocalScale().x == 1)
      for (auto& label : card->All<TextLabel>(Scope::Descendants))
        if (won.contains(label->Text())) seen.insert(label->Text());
    Play(.2);
  }
  // Other texts were filtered out above, so a difference means that a card was not shown.
  EXPECT_EQ(seen, won);
  EXPECT_FALSE(card->IsActive());
}

TEST_F(MissionBoard, TheStarsOfOverlappingClaimsAreCountedOnce) {
  for (const size_t i : {0, 1}) {
    CompleteAndClaim(Items()[i]);
    // Leaves the stars of the first claim in flight when the second one begins.
    Play(.5);
  }
  Play(8);
  // Rules out that the comparison below passes because both sides are zero.
  EXPECT_GT(Storage::User().Stars(), 0);
  // Stars that were added twice while flying would push the bar beyond the number in the profile.
  EXPECT_EQ(board->object->FindDescendant("Stars")->Get<ProgressBar>()->GetValue(), float(Storage::User().Stars()));
}
