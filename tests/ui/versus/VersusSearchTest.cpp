// The page that searches for the opponents of a versus race, without the home screen around it. SearchFromHomeTest.cpp tests both.
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/ServerAnswers.h"
#include "tests/UnsentResults.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/versus/VersusLoadingModule.h"

using namespace engine;

namespace {

struct VersusSearch : Interface {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  Ref<VersusLoadingModule> page;

  VersusSearch() {
    SignIn();
    AwaitSuccess([](auto answer) { Storage::User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), answer); });
    versus->GetInfo()->SetInitialVersusRace();
    versus->SetAsCurrent(versus->GetInfo()->Race());
    page = Templates::Make("versus/VersusLoadingModule", root->Child("Canvas"))->Get<VersusLoadingModule>();
  }
  void Open() { page->SetVisible(true, Transition::Instant); }

  // Searches although there are no opponents. Returns the message that asks the player whether to search again.
  Ref<UI::Popups::MessagePopup> SearchInVain() {
    versus->numberOfOpponents = 0;
    Open();
    EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
    world::Play(1);  // until the message can be answered
    return popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
  }

  // Returns the cards of the opponents who have been introduced.
  std::vector<Ref<SceneObject>> OpponentCards() const {
    std::vector<Ref<SceneObject>> cards;
    for (auto& card : page->object->FindDescendant("OpponentItemsContainer")->Children())
      if (card->IsSwitchedOn()) cards.push_back(card.get());
    return cards;
  }
  bool AwaitFirstOpponent() const {
    return world::Await([&] { return !OpponentCards().empty(); });
  }
};

TEST_F(VersusSearch, ShowsThePlayersLeague) {
  Open();
  EXPECT_EQ(page->object->FindDescendant("LeagueTierIcon/Icon")->Get<RawImage>()->GetTexture()->name, "league/1");
}

TEST_F(VersusSearch, ShowsTheOpponentsAvatars) {
  Open();
  ASSERT_TRUE(AwaitFirstOpponent());
  for (auto& card : OpponentCards()) EXPECT_TRUE(AvatarIn(card));
}

TEST_F(VersusSearch, ATouchIntroducesAllOpponentsAtOnce) {
  Open();
  ASSERT_TRUE(AwaitFirstOpponent());
  ASSERT_EQ(OpponentCards().size(), 1u);
  Tap({540, 900});
  world::Play(.2);
  EXPECT_EQ(OpponentCards().size(), 3u);
}

// The search first reports the result. The server's answer reloads the profile, which clears the race that was chosen.
TEST_F(VersusSearch, FindsOpponentsAfterAResultThatWasNotReported) {
  StoreUnsentResults(UnsentResults("last"));
  Open();
  EXPECT_TRUE(AwaitFirstOpponent());
}

TEST_F(VersusSearch, CanBeCancelledIfThereAreNoOpponents) {
  SearchInVain()->OnCancelPressed();
  world::Play(1);
  EXPECT_FALSE(page->IsVisible());
  EXPECT_TRUE(SearchInVain()) << "the player can't search again later";
}

TEST_F(VersusSearch, CanBeRepeatedIfThereAreNoOpponents) {
  const int usualCount = versus->numberOfOpponents;
  const auto question = SearchInVain();
  versus->numberOfOpponents = usualCount;
  question->OnConfirmPressed();
  EXPECT_TRUE(AwaitFirstOpponent());
}

TEST_F(VersusSearch, LeavesNoCardsAndCarsBehind) {
  const auto countCars = [] { return SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>().size(); };
  Open();
  ASSERT_TRUE(world::Await([&] { return std::ranges::count(Texts(page->object), "Loading race...") == 1; }));
  EXPECT_GT(countCars(), 0u);
  page->SetVisible(false, Transition::Instant);
  world::Frames();
  EXPECT_TRUE(OpponentCards().empty());
  EXPECT_EQ(countCars(), 0u);
}

}  // namespace
