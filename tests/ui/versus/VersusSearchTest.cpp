#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/Ask.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIModule.h"

using namespace engine;

// The server hears of the last race only now, and tells the whole profile anew.
TEST_F(Interface, WhoseLastRaceWaitedToBeToldFindsOpponents) {
  SignIn();
  Ask([](auto answer) { Storage::User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), answer); });
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const Shared<VersusInfo> info = versus->GetInfo();
  Storage::User().ProgressData().currentGameMode = versus;
  info->SetInitialVersusRace();
  versus->SetAsCurrent(nullptr);
  Storage::Set("raceSettlement",
      WriteJson(Value::Map{{"user", Storage::User().UserID()}, {"call", "raceEnd"}, {"results", Value::Map{{"raceID", "last"}}}}));
  const Ref<SceneObject> hall = Templates::Make("versus/VersusLoadingModule", root->Child("Canvas"));
  const int rivals = std::exchange(versus->numberOfOpponents, 0);  // nobody is there at first
  for (const bool triesAgain : {false, true}) {
    hall->Get<UIModule>()->SetVisible(true, true);
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
    world::Play(1);
    if (triesAgain) break;
    popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnCancelPressed();
    world::Play(1);
    EXPECT_FALSE(hall->Get<UIModule>()->IsVisible());
  }
  versus->numberOfOpponents = rivals;
  popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();  // to search again

  EXPECT_EQ(hall->Nearest("LeagueTierIcon/Icon")->Get<RawImage>()->GetTexture()->name, "league/1");
  const auto names = [&] {  // of those who have driven in
    return std::ranges::count_if(
        hall->Nearest("OpponentItemsContainer")->Children(), [](auto& child) { return child->IsSwitchedOn(); });
  };
  EXPECT_TRUE(world::Await([&] { return names() > 0; }));
  const auto first = names();
  for (auto& card : hall->Nearest("OpponentItemsContainer")->Children())
    EXPECT_TRUE(!card->IsSwitchedOn() || Face(card->Transform()->object));
  Tap({540, 900});  // whoever is in a hurry sees all of them at once
  world::Play(.2);
  EXPECT_EQ(names(), 3 * first);
  const auto cars = [] { return SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>().size(); };
  EXPECT_GT(cars(), 0u);
  EXPECT_TRUE(world::Await([&] { return std::ranges::count(Texts(hall), "Loading race...") == 1; }));
  hall->Get<UIModule>()->SetVisible(false, true);
  world::Frames();
  EXPECT_TRUE(names() == 0 && cars() == 0) << "the next search begins in an empty hall";
}
