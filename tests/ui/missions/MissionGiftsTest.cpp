// Gifts, cards and cases on the mission board.
#include <set>
#include "core/UnbiasedTime.h"
#include "engine/core/Value.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/store/DFreeGift.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/HttpServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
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

TEST_F(MissionBoard, EnoughStarsBringACase) {
  const int needed = Storage::User().CaseData().GetNextMissionCaseStars();
  const int more = needed - 1 - Storage::User().Stars();
  AwaitAnswer([=](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Star, more, answer); });
  UIPopupManager::CloseAllActivePopups();
  Play(1);
  board = MissionPopup::ShowMissionsPopup({});
  const auto isShown = [&](const char* part) { return board->object->FindDescendant(part)->IsActive(); };
  EXPECT_TRUE(isShown("Stars"));
  EXPECT_FALSE(isShown("ClaimCase"));
  EXPECT_EQ(board->object->FindDescendant("Stars")->Get<TextLabel>(Scope::Descendants)->Text(),
      std::to_string(needed - 1) + "/" + std::to_string(needed));
  board->object->FindDescendant("CaseImage")->Get<KovraButton>()->onClick();
  Play(.5);
  const auto tooltip = SceneObject::FindInScenes<UI::CaseInfoTooltip>();
  ASSERT_TRUE(tooltip) << "the tooltip shows the contents of the next case";
  EXPECT_TRUE(tooltip->object->IsActive()) << "the tooltip shows the contents of the next case";

  const Shared<MissionData> last = Items()[0]->Mission();
  last->SetProgress(last->Required());
  Items()[0]->SetData(last);
  Items()[0]->OnPressed();
  EXPECT_TRUE(Await([&] { return isShown("ClaimCase"); })) << "the case can be claimed once the stars have landed";
  EXPECT_FALSE(isShown("Stars"));
  board->object->FindDescendant("ClaimCase")->Get<KovraButton>()->onClick();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_EQ(Storage::User().Stars(), last->GetStarsAmount() - 1);
}

TEST_F(MissionBoard, OpensEvenIfGiftsCannotBeLoaded) {
  board->ClosePopup();
  ASSERT_TRUE(Await([&] { return !board; }));
  UserGiftsData& gifts = Storage::User().GiftsData();
  gifts.Set("gifts_reset", int64_t(1));  // long ago
  gifts.LoadLocalCache();
  Play(3);  // minimum time since the last request
  HttpServer failing;
  failing.Put("/.*", [](const httplib::Request&, httplib::Response& reply) {
    reply.set_content(R"({"error": 0, "message": "out of order"})", "text/plain");
  });
  failing.Start();
  Storage::ServerSettings().SetServerURL(failing.Address() + "/");
  Create<UIModule>("home/RaceListModule")->object->Get<UI::Home::RaceListMissionsButton>(Scope::Descendants)->OpenBoard();
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Missions); }));
  EXPECT_TRUE(logged.Has("giftsGet"));
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

TEST_F(MissionBoard, GiftsComeOneAfterAnother) {
  const auto gifts = board->object->All<UI::MissionGift>(Scope::Descendants);
  const auto canBePressed = [&](size_t i) { return gifts[i]->object->Get<KovraButton>()->IsInteractable(); };
  EXPECT_TRUE(Await([&] { return canBePressed(0); }));
  EXPECT_FALSE(canBePressed(1));
  const auto isPulsing = [&](size_t i) { return Tween::IsTweening(gifts[i]->RectTransform()); };
  const auto isWaiting = [&](size_t i) { return gifts[i]->object->FindDescendant("Ants")->IsActive(); };
  EXPECT_TRUE(isPulsing(0));
  EXPECT_FALSE(isPulsing(1));
  EXPECT_FALSE(isWaiting(0));
  EXPECT_FALSE(isWaiting(1));
  gifts[0]->OnClaimPressed();
  EXPECT_TRUE(Await([&] { return Storage::User().GiftsData().NextGiftSlot() == 1; }));
  Frames(2);
  EXPECT_FALSE(canBePressed(0));
  EXPECT_TRUE(gifts[0]->object->FindDescendant("Claimed")->IsActive());
  EXPECT_FALSE(isPulsing(0));
  EXPECT_FALSE(isPulsing(1));
  EXPECT_FALSE(isWaiting(0));
  EXPECT_TRUE(isWaiting(1));
  const Ref<TextLabel> left = gifts[1]->object->FindDescendant("Time")->Get<TextLabel>();
  EXPECT_TRUE(left->object->IsActive());
  EXPECT_THAT(left->Text(), testing::HasSubstr("H"));
}

TEST_F(MissionBoard, NewGiftsAreHiddenUntilTheyAreDue) {
  UIPopupManager::CloseAllActivePopups();
  Play(1);
  UserGiftsData& gifts = Storage::User().GiftsData();
  gifts.Set("gifts_reset", UnbiasedTime::Now() + 3 * Clock::TicksPerSecond);
  gifts.LoadLocalCache();
  board = MissionPopup::ShowMissionsPopup({});
  const auto isCovered = [&] { return board->object->FindDescendant("Gift1")->FindDescendant("Question")->IsActive(); };
  EXPECT_TRUE(isCovered());
  EXPECT_TRUE(board->object->FindDescendant("NextGifts")->IsActive());
  EXPECT_TRUE(Await([&] { return !isCovered(); }));
  EXPECT_FALSE(board->object->FindDescendant("NextGifts")->IsActive());
}

TEST_F(MissionBoard, EachGiftShowsItsContents) {
  DFreeGift& gift = *Storage::User().GiftsData().CurrentGifts();
  gift.amount1 = 7;
  for (const auto& [currency, picture] : {std::pair(eCurrencyType::Gold, "icon/gold"), {eCurrencyType::Cash, "icon/cash"},
           {eCurrencyType::Star, "icon/star"}, {eCurrencyType::None, "icon/card"}}) {
    gift.currency1 = currency;
    if (currency == eCurrencyType::None) gift.upgradeCard1 = eRarity::Common;
    UIPopupManager::CloseAllActivePopups();
    Play(1);
    board = MissionPopup::ShowMissionsPopup({});
    const Ref<SceneObject> first = board->object->FindDescendant("Gift1");
    EXPECT_EQ(first->FindDescendant("Picture")->Get<Image>()->Sprite(), picture);
    EXPECT_EQ(first->FindDescendant("Amount")->Get<TextLabel>()->Text(), "7");
  }
}

TEST_F(MissionBoard, AGiftsCaseIsOpenedAtOnce) {
  AwaitAnswer([](auto answer) { Storage::User().CaseData().SetCaseAsPending(eCaseType::UpdateApp, answer); });
  board->object->Get<UI::MissionGift>(Scope::Descendants)->OnClaimPressed();  // the first gift of a day is never a case
  Storage::User().GiftsData().CurrentGifts()->case1 = Storage::User().CaseData().GetNextPendingInstantCase()->Case;
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
}

TEST_F(MissionBoard, ACardFromAGiftIsShown) {
  bool isNew = false;
  Storage::User().GarageData().ParseCar("own civic", ReadJson(R"({"name": "civic"})"), isNew);
  board->object->Get<UI::MissionGift>(Scope::Descendants)->OnClaimPressed();  // the first gift of a day is never a card
  DFreeGift& gift = *Storage::User().GiftsData().CurrentGifts();
  gift.currency1 = eCurrencyType::None;
  gift.upgradeCard1 = Data_Cars::car().civic()->rarity;
  gift.amount1 = 7;
  gift.GenerateCardReward(0);
  const Ref<SceneObject> card = board->object->FindDescendant("Won");
  EXPECT_TRUE(Await([&] { return card->IsActive() && card->Transform()->LocalScale().x == 1; }));
  EXPECT_THAT(Texts(card), testing::Contains("x7"));
  Play(3);
  EXPECT_FALSE(card->IsActive());
  EXPECT_FALSE(gift.GetGeneratedCardReward()) << "the card isn't shown again with the next gift";
}

// Even if a mission is claimed before the card of the previous one has been shown.
TEST_F(MissionBoard, EachWonCardIsShown) {
  const Row<DCar> ownedCar = Data_Cars::car().civic();
  bool isNew = false;
  Storage::User().GarageData().ParseCar("own civic", ReadJson(R"({"name": "civic"})"), isNew);
  std::set<std::string> won, seen;
  for (const size_t i : {0, 1}) {
    const Shared<MissionData> mission = Items()[i]->Mission();
    DMission& row = *mission->Mission();
    row.cardsRarity = ownedCar->rarity;
    row.cardsMin = row.cardsMax = 2 + int(i);
    mission->SetProgress(mission->Required());
    won.insert("x" + std::to_string(mission->GetCardsAmount()));
    Items()[i]->OnPressed();
    EXPECT_TRUE(Await([&] { return mission->IsClaimed(); }));
    Play(.5);
  }
  ASSERT_EQ(won.size(), 2u);
  const Ref<SceneObject> card = board->object->FindDescendant("Won");
  for (int i = 0; i < 40; ++i) {
    if (card->IsActive() && card->Transform()->LocalScale().x == 1)
      for (auto& label : card->All<TextLabel>(Scope::Descendants))
        if (won.contains(label->Text())) seen.insert(label->Text());
    Play(.2);
  }
  EXPECT_EQ(seen, won);
  EXPECT_FALSE(card->IsActive());
  EXPECT_GT(Storage::User().Stars(), 0);
  EXPECT_EQ(board->object->FindDescendant("Stars")->Get<ProgressBar>()->GetValue(), float(Storage::User().Stars()))
      << "the bar shows the stars that have landed";
}
