// How the player changes the look of a car, and saves it.
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/paint.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "tests/profile/Garage.h"

using engine::Ref, KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

// The player tries another paint on the civic, without saving the look.
struct TriedLook : Garage {
  const engine::Shared<UserCarData> car = Civic();
  const UserCarData::Descriptor savedLook = car->CarCustomiseData();
  const UserCarData::Descriptor triedLook = UserCarData::Descriptor(savedLook).SetPart(Data_Cars::paint().paint_gloss_greymedium());

  TriedLook() { car->SetVisualsChanged(triedLook); }
  int Save() {
    Answer("carCosmetics", Value::Map{{"carDetails", Value::Map{{"name", "civic"}, {"display", triedLook.Serialize()}}}});
    return AwaitAnswer([&](auto callback) { car->SendChangedVisualsToServer(callback); });
  }
};

TEST_F(TriedLook, IsShown) {
  EXPECT_TRUE(car->HasCustomiseDataChanged());
  EXPECT_EQ(car->CarCustomiseData(), triedLook);
}

TEST_F(TriedLook, IsLostUnlessThePlayerSavesIt) {
  car->ResetCarVisuals();
  EXPECT_EQ(car->CarCustomiseData(), savedLook);
}

TEST_F(TriedLook, StaysOnceItIsSaved) {
  EXPECT_EQ(Save(), ErrorCode::SUCCESS);
  EXPECT_FALSE(car->HasCustomiseDataChanged());
  car->ResetCarVisuals();
  EXPECT_EQ(car->CarCustomiseData(), triedLook);
}

TEST_F(TriedLook, IsSavedOnce) {
  EXPECT_EQ(Save(), ErrorCode::SUCCESS);
  server.ForgetCalls();
  EXPECT_EQ(Save(), ErrorCode::SUCCESS);
  EXPECT_EQ(server.TakeCalls(), "");
}

TEST_F(TriedLook, NotifiesListenersOfItsChanges) {
  int changes = 0;
  const engine::Subscription subscription = UserCarData::OnCustomisationVisualsChanged.Add([&] { ++changes; });
  car->SetVisualsChanged(savedLook);
  EXPECT_EQ(changes, 1);
  car->ResetCarVisuals();
  EXPECT_EQ(changes, 2);
}

TEST_F(TriedLook, CanBecomeAFavourite) {
  EXPECT_TRUE(car->CanSaveFavourite());
  const Value looks = Value::Map{{"1", triedLook.Serialize()}};
  Answer("carStoreBodykit", Value::Map{{"carDetails", Value::Map{{"name", "civic"}, {"slots", 5}, {"bodykitSlots", looks}}}});
  AwaitSuccess([&](auto callback) { car->AddFavourite(triedLook, /*thumb=*/nullptr, callback); });
  EXPECT_EQ(car->GetCurrentCustomiseDataFavouriteIndex(), 0);
  EXPECT_FALSE(car->CanSaveFavourite()) << "the look is a favourite already";

  GarageData().LoadLocalCache();  // loads the stored data, as after a restart
  EXPECT_EQ(Civic()->GetFavouriteCount(), 1);
  EXPECT_EQ(Civic()->GetFavourite(1), nullptr);
}

// The first five slots are free. cars/Settings.tsv has the prices of the others.
TEST_F(Garage, SlotsForFavouriteLooksHaveRisingPrices) {
  const auto priceAfter = [](int slots) {
    Civic()->ParseFavourites(Value::Map{{"slots", slots}});
    return Civic()->GetNextFavouriteSlotCost();
  };
  EXPECT_EQ(priceAfter(5), 10);
  EXPECT_EQ(priceAfter(7), 30);
}

TEST_F(Garage, ANewCarHasItsDefaultLook) {
  const Row<DCar> model = Data_Cars::car().escort();
  const Value details = Value::Map{
      {"name", "escort"}, {"preset", 1}, {"slots", 5}, {"upgrade", 0}, {"display", model->GetPresetSerializedDescriptor(0)}};
  Answer("carAdd", Value::Map{{"carID", "new"}, {"carDetails", details}});
  AwaitSuccess([&](auto callback) { GarageData().AddCar(model, callback); });
  const auto car = GarageData().GetCar("new");
  EXPECT_FALSE(car->HasCustomiseDataChanged());
  EXPECT_FALSE(car->CanSaveFavourite());

  RefreshAll(Value::Map{{"cars", Value::Map{{"new", details}}}});
  EXPECT_FALSE(car->HasCustomiseDataChanged()) << "after reloading all cars";
  EXPECT_FALSE(car->CanSaveFavourite()) << "after reloading all cars";
}

TEST_F(Garage, RandomisingChoosesAnotherOwnedPart) {
  const auto car = Civic();
  const UserCarData::Descriptor before = car->CarCustomiseData();
  const Row<DPart> fitted = before.GetPart(DPart::ePartType::Paint);
  const Row<DPart> owned = Data_Cars::paint().paint_gloss_greymedium();
  const Row<DPart> locked = Data_Cars::paint().paint_gloss_blackdeep();
  ASSERT_TRUE(car->IsPartOwned(owned));
  ASSERT_FALSE(car->IsPartOwned(locked));

  const Ref<Vehicle> vehicle = VehicleBuilder::Build(before);
  car->RandomiseCar(vehicle, DPart::ePartType::Paint, {fitted, owned, locked});
  EXPECT_EQ(car->CarCustomiseData(), UserCarData::Descriptor(before).SetPart(owned)) << "only the paint changes";
}
