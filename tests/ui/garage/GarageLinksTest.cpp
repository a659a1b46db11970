/*
 * Checks that two popups lead the player onward: the one about a car too weak for a race opens
 * that car's popup, and the one about a missing upgrade opens the store. The fixture adds the car
 * and waits for the home screen before a test begins. Each test then opens its popup directly,
 * presses a button in it by name and polls for the destination, which may take some frames to
 * appear.
 */
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/profile/UserGarageData.h"
#include "tests/ui/home/WholeHome.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GaragePurchasePopup.h"
#include "ui/garage/UpgradeRequiredPopup.h"

using namespace engine;
using namespace world;

namespace {

// Links from popups to the garage and the store. The player is on the home screen, and owns one car.
struct GarageLinks : WholeHome {
  GarageLinks() {
    AddCar(model);
    Go(UIScreenType::Home);
    EXPECT_TRUE(AwaitHome());
  }

  Shared<UserCarData> OwnCar() const { return Storage::User().GarageData().GetTypeOfCarFromGarage(model, LoanedCars::Exclude); }

  Ref<GarageCarPopup> CarPopup() { return popups->GetPopupInstance<GarageCarPopup>(UIPopupType::Garage_Car); }

  const Row<DCar> model = Data_Cars::car().focus();
};

}  // namespace

TEST_F(GarageLinks, ACarTooWeakForARaceLeadsToItsUpgrade) {
  const Row<DRace> race = Data_Gameplay::VersusRaces().Item(0);
  // The popup below is given a race and a power but no car, so the car is chosen on the race's
  // mode beforehand.
  race->gameMode->SelectCar(OwnCar());
  const auto popup = UIPopupManager::Open(UIPopupType::Races_UpgradeRequired, UpgradeRequired{race, /*playerPI=*/526});
  Play(1);
  PressIn(*popup->object, "UpgradeButton");
  ASSERT_TRUE(Await([&] { return CarPopup(); }));
  EXPECT_EQ(CarPopup()->SelectedCar(), model);
}

TEST_F(GarageLinks, AnUpgradeWithoutCardsLeadsToTheStore) {
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {model};
  GarageCarPopup::Open(settings);
  Play(2);
  const auto popup = GaragePurchasePopup::ShowGaragePurchasePopup(OwnCar(), /*onCompletedPurchase=*/{});
  Play(1);
  PressIn(*popup->object, "ShopButton");
  EXPECT_TRUE(Await([] { return UIScreenManager::GetActiveScreen() == "Store"; }));
  // The purchase popup was opened above the car's popup, so both have to be gone, not only the one
  // whose button was pressed.
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
}
