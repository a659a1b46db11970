// The cars that the player owns or has on loan, and their unlocked parts.
#include "engine/net/Ciphers.h"
#include "game/data/sheets/cars/car.h"
#include "tests/profile/Garage.h"

using testing::ElementsAre;

// ---- cars from the server

TEST_F(Garage, IsComparedWithTheServerByAHashOfItsCars) {
  // The hashed text is "civic" and "escort" joined without a separator, so the order of the ids
  // matters.
  EXPECT_EQ(GarageData().HashOfGarage(LoanedCars::Include), engine::ToHex(engine::Md5("civicescort"))) << "their ids in order";
}

TEST_F(Garage, ACompleteAnswerReplacesAllCars) {
  // The answer lists neither g1 nor g2, so both have to go. The unknown model of g4 costs only
  // that entry: it is logged, and g3 is still added.
  RefreshAll(R"({"cars": {"g3": {"name": "nemesis", "upgrade": 0}, "g4": {"name": "no such car", "upgrade": 0}}})");
  EXPECT_THAT(Models(), ElementsAre("nemesis"));
  EXPECT_TRUE(logged.Has("unknown car"));
}

TEST_F(Garage, AnEmptyAnswerRemovesNothing) {
  // Unlike an answer that lists other cars, an empty one leaves g1 and g2 in the garage.
  RefreshAll(R"({"cars": {}})");
  EXPECT_THAT(Models(), ElementsAre("civic", "escort"));
}

TEST_F(Garage, OnlyMissingDetailsAreRequested) {
  // g1 comes without an upgrade level too, but the game already knows its details. Only g5 is new
  // and therefore incomplete.
  RefreshAll(R"({"cars": {"g1": {"name": "civic"}, "g2": {"name": "escort", "upgrade": 0}, "g5": {"name": "nemesis"}}})");
  ASSERT_THAT(GarageData().GetCarsThatRequireRefresh(), ElementsAre("g5")) << "the server has sent only the name of this car";
  RefreshIncomplete(R"({"cars": {"g5": {"name": "nemesis", "display": "Car=nemesis", "upgrade": 100}}})");
  EXPECT_EQ(Sent("carGetAllDetails")["carIDs"], Value::List{"g5"});
  EXPECT_THAT(Models(), ElementsAre("civic", "escort", "nemesis")) << "an answer about one car has removed others";

  // Clears the record of the calls above, so that TakeCalls can report only what the next refresh
  // sends.
  server.ForgetCalls();
  RefreshIncomplete("{}");
  EXPECT_EQ(server.TakeCalls(), "") << "a call was sent although the details of all cars are known";
}

// ---- cars on loan

TEST_F(Garage, AReturnedCarLeavesEvenIfThePlayerOwnsTheSameModel) {
  // Both cars are escorts and differ by id, and "loanExpires" marks the one on loan. The second
  // answer omits "lent", so the game has to remove by id: going by the model, it would find an
  // escort in the answer and keep the loaned car.
  RefreshAll(R"({"cars": {"g2": {"name": "escort", "upgrade": 0}, "lent": {"name": "escort", "upgrade": 0, "loanExpires": 1}}})");
  ASSERT_TRUE(GarageData().GetSpecialCar("lent"));
  RefreshAll(R"({"cars": {"g2": {"name": "escort", "upgrade": 0}}})");
  EXPECT_FALSE(GarageData().GetSpecialCar("lent"));
  EXPECT_TRUE(GarageData().GetCar("g2"));
}

// The player has an escort on loan, and owns a nemesis. The game has been restarted since.
struct GarageWithLoanedCar : Garage {
  // The field "loanExpires" turns g2, which the player owned until now, into a car on loan, and g3
  // takes the place of g1. Loading the cache afterwards makes the tests depend on what was stored,
  // so they also show that the loan outlasts a restart.
  GarageWithLoanedCar() {
    RefreshAll(
        R"({"cars": {"g2": {"name": "escort", "upgrade": 5000, "loanExpires": 1}, "g3": {"name": "nemesis", "upgrade": 0}}})");
    GarageData().LoadLocalCache();
  }
};

TEST_F(GarageWithLoanedCar, KeepsLoanedCarsApart) {
  EXPECT_THAT(Models(LoanedCars::Include), ElementsAre("escort", "nemesis"));
  EXPECT_THAT(Models(LoanedCars::Exclude), ElementsAre("nemesis"));
  const auto loaned = GarageData().GetSpecialCar("g2");
  EXPECT_TRUE(loaned->IsSpecialCar());
  // The player owns no escort here, so a search by model that includes loans must end at the same
  // object as the search by id.
  EXPECT_EQ(GarageData().GetTypeOfCarFromGarage(Data_Cars::car().escort(), LoanedCars::Include), loaned);
}

TEST_F(GarageWithLoanedCar, KeepsTheCarOfAWonSeries) {
  // The car keeps its id: Escort() still finds it as "g2", but it now counts as owned.
  GarageData().MigrateSpecialCarToGarage("g2");
  EXPECT_THAT(Models(LoanedCars::Exclude), ElementsAre("escort", "nemesis"));
  EXPECT_FALSE(Escort()->IsSpecialCar());
}

// ---- adding and selling cars

TEST_F(Garage, AddsCars) {
  Answer("carAdd", R"({"carID": "g9", "items": {"c_Cash": 400},
      "carDetails": {"name": "challenger1970", "display": "Car=challenger1970", "upgrade": 0}})");
  AwaitSuccess([](auto callback) { GarageData().AddMissingDefaultCar(Data_Cars::car().challenger1970(), callback); });
  EXPECT_TRUE(GarageData().GetCar("g9")->IsNew());
  EXPECT_EQ(User().Cash(), 400);
  // The request is checked too, because the server double gives the same answer whatever the
  // parameters are.
  const Value sent = Sent("carAdd");
  EXPECT_EQ(sent["carName"].AsText(), "challenger1970");
  EXPECT_GE(sent["preset"].AsLong(), 1) << "the server counts presets from 1";
  EXPECT_GT(sent["carParts"]["challenger1970"].Count(), 0);
  EXPECT_GT(sent["pi"].AsLong(), 0);
}

TEST_F(Garage, CannotAddNoCar) {
  EXPECT_EQ(AwaitAnswer([](auto callback) { GarageData().AddCar(nullptr, callback); }), ErrorCode::GARAGE_CAR_INVALID);
}

TEST_F(Garage, SellsCars) {
  Answer("carSell", R"({"soldCarID": "g2"})");
  AwaitSuccess([](auto callback) { GarageData().RemoveCar("g2", callback); });
  EXPECT_THAT(Models(), ElementsAre("civic"));
}

TEST_F(Garage, RemovesCarsThatTheServerDoesNotHave) {
  // The refusal means that the server has no such car, so the game has to drop its own copy
  // although the call failed. For an id that the garage doesn't have either, the error is the same
  // and the escort stays.
  Refuse("carSell", ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  for (const char* guid : {"g1", "no such car"})
    EXPECT_EQ(AwaitAnswer([&](auto callback) { GarageData().RemoveCar(guid, callback); }), ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  EXPECT_THAT(Models(), ElementsAre("escort"));
}

TEST_F(Garage, CanRemoveAllCars) {
  GarageData().RemoveAllCars();
  // RemoveAllCars takes no callback, so the test waits until the garage is empty.
  EXPECT_TRUE(world::Await([] { return Models().empty(); }));
}

// ---- parts

// Paints of the civic in different states. The game's own server only lists the unlocked parts, but others answer with all states.
struct UnlockedPaints : Garage {
  const Row<DCar> civic = Data_Cars::car().civic();
  const std::vector<Row<DPart>> paints = DPart::GetPartsForCar(civic, DPart::ePartType::Paint);
  // The members depend on the order of declaration, as the samples are taken from `paints`. With
  // fewer than four paints, at() throws instead of reading past the end.
  const Row<DPart> seen = paints.at(1);
  const Row<DPart> unseen = paints.at(2);
  const Row<DPart> locked = paints.at(3);
  const Row<DPart> original = UserCarData::Descriptor(civic->defaultParts).GetPart(DPart::ePartType::Paint);

  UnlockedPaints() {
    constexpr int isSeen = 0, isNew = 1, isLocked = 2;  // the server's values
    const Value states = Value::Map{{seen->id, isSeen}, {unseen->id, isNew}, {original->id, isNew}, {locked->id, isLocked}};
    // The empty map of cars removes none, so the civic stays and only the states of its parts
    // change.
    RefreshAll(Value::Map{{"cars", Value::Map{}}, {"carParts", Value::Map{{"civic", states}}}});
  }
  void ExpectStates() const {
    EXPECT_TRUE(GarageData().IsCustomisePartUnlocked(civic, seen));
    EXPECT_TRUE(GarageData().IsCustomisePartUnlocked(civic, unseen));
    EXPECT_FALSE(GarageData().IsCustomisePartUnlocked(civic, locked));
    EXPECT_FALSE(GarageData().IsCustomisePartNew(civic, seen));
    EXPECT_TRUE(GarageData().IsCustomisePartNew(civic, unseen));
  }
};

TEST_F(UnlockedPaints, ComeFromTheServer) {
  ExpectStates();
  SCOPED_TRACE("after a restart");
  // Reads the garage back from the device, so the same checks now show that the states were
  // stored.
  GarageData().LoadLocalCache();
  ExpectStates();
}

TEST_F(UnlockedPaints, AreNewUntilThePlayerHasSeenThem) {
  GarageData().SetPartAsNotNew(civic, unseen);
  EXPECT_FALSE(GarageData().IsCustomisePartNew(civic, unseen));
}

// The server's answer marks this paint as new, but the civic has it by default, so the game must
// overrule the answer.
TEST_F(UnlockedPaints, DoNotIncludeThePaintOfTheCarAsNew) { EXPECT_FALSE(GarageData().IsCustomisePartNew(civic, original)); }

TEST_F(UnlockedPaints, IncludeNone) {
  // The fixture's answer lists only paints, so the game has to add this entry itself.
  EXPECT_TRUE(GarageData().GetPurchasesForCar(civic)->contains("none")) << "every car can do without a part";
}
