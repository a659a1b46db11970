#include "data/sheets/common/CurrencyRewards.h"
#include "engine/interface/Template.h"
#include "profile/UserGarageData.h"
#include "profile/UserInventoryData.h"
#include "profile/UserTutorialData.h"
#include "tests/profile/Player.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/widgets/KovraButton.h"
using namespace engine;

// What the buttons of a car's garage ask of the server, and what the player sees of the answer.
TEST_F(Player, UpgradesAndRepairsShow) {
  Start(knownPlayer);
  user().TutorialData().ForceSetAllTutorialProgressComplete();
  Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
  const auto civic = user().GarageData().GetCar("g1"), escort = user().GarageData().GetCar("g2");
  user().InventoryData().ParseItem(civic->DCar(), 50), user().InventoryData().ParseItem(Data_Common::CurrencyRewards().Cash(), 100000);
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {civic->DCar(), escort->DCar()};
  settings.GarageViewData.SelectedCar = civic->DCar();
  const Ref<GarageCarPopup> garage = GarageCarPopup::Open(settings);
  auto press = [](Component& in, const char* name) { in.object->Nearest(name)->Get<KovraButton>()->Press(), world::Play(1); };
  auto index = [&] { return garage->object->Nearest("ValueText")->Get<TextLabel>()->Text(); };
  auto opened = [](UIPopupType type) { return UIPopupManager::Instance()->GetPopupInstance(type); };
  world::Play(2);

  const std::string before = index();
  press(*garage, "ButtonUpgrade");
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 1000}})");
  ASSERT_TRUE(opened(UIPopupType::Garage_Purchase));
  press(*opened(UIPopupType::Garage_Purchase), "PurchaseButton");
  EXPECT_TRUE(world::Await([&] { return civic->GetUpgradeLevel() > 0; }));
  world::Play(9);                                      // it is celebrated
  EXPECT_FALSE(opened(UIPopupType::Garage_Purchase));
  EXPECT_NE(index(), before);
  EXPECT_TRUE(index().starts_with(std::to_string(civic->CurrentPerformanceIndex()))) << index();

  press(*garage, "ScrollArrowRight");
  ASSERT_TRUE(garage->SelectedCar() == escort->DCar());
  press(*garage, "RepairInfo");
  Answer("carRepairNow", R"({"carDetails": {"name": "escort", "damage": 0}})");
  ASSERT_TRUE(opened(UIPopupType::Garage_Rush));
  press(*opened(UIPopupType::Garage_Rush), "BtnRush");
  EXPECT_TRUE(world::Await([&] { return escort->Damage() == 0; }));
  world::Play(1);
  EXPECT_FALSE(opened(UIPopupType::Garage_Rush));
}
