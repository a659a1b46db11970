/*
 * Stores each player's cars in the account section "cars", keyed by random ids, and answers the
 * calls that list, add and sell them. The CallGroup at the end of the unnamed namespace ties call
 * names to handlers, and also fills the section for new accounts and adds it to the profile. The
 * handlers change cars through FindCar, which brings damage up to date first and hands out a
 * reference into the account. New cars pass through AddCar, whether they come as the first car or
 * from a list of cars that were won or paid for.
 */
#include "server/calls/Garage.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "server/CallGroup.h"
#include "server/calls/CarLooks.h"
#include "server/calls/CarRepairs.h"
#include "server/calls/Earnings.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

// Returns a hash of the cars' models, by which the game checks whether its own garage is up to date.
std::string HashOfModels(const Value& cars) {
  std::vector<std::string> models;
  for (auto& [id, car] : cars.AsMap()) models.push_back(car["name"].AsText());
  // The map is ordered by id and ids are random, so without sorting, two garages with the same
  // models could get different hashes.
  std::ranges::sort(models);
  std::string joinedModels;
  for (auto& model : models) joinedModels += model;
  return engine::ToHex(engine::Md5(joinedModels));
}

void RespondWithGarage(Call& call) {
  // Repairs are written to the account before it is copied into the response, so that the game
  // sees the current damage.
  for (auto& [id, car] : call.Section("cars").EditMap()) RepairOverTime(car, call.now);
  call.response.Set("carHash", HashOfModels(call.account["cars"]));
  call.response.Set("cars", call.account["cars"]);
  call.response.Set("carParts", call.account["carParts"]);
}

// Ignores the parameter "carIDs", by which the game asks for certain cars only: more cars do no harm.
void GetAllDetails(Call& call) { RespondWithGarage(call); }
void GetDetails(Call& call) { RespondWithCar(call, call.Text("carID")); }

// Adds the player's first car. Servers that trust their players also add other cars by this call.
void AddFirstCar(Call& call) {
  const std::string& model = call.Text("carName");
  const std::string id = AddCar(call, model, call.Text("carDisplay"), call.parameters["preset"].AsLong());
  const bool isFree = model == CarSettings()["defaultCar"];
  if (!isFree && !AcceptUnearned(call, "the car " + model))
    throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "only the first car is free");
  FindCar(call, id).Set("pi", call.parameters["pi"].AsLong());  // the car's performance index, which leaderboards show
  UnlockParts(call, call.parameters["carParts"], /*wonParts=*/{});
  RespondWithCar(call, id);
}

void Add(Call& call) {
  Pay(call, call.parameters["items"]);
  if (call.parameters.Has("carsAdd")) AddCarsAndParts(call);
  else AddFirstCar(call);
}

void Sell(Call& call) {
  const std::string id = call.Text("carID");
  if (IsLent(FindCar(call, id))) throw Refusal(ErrorCode::UNKNOWN_ERROR, "a car on loan can't be sold");
  // The car is known to be the player's own here, so a count of 1 means that it is the last one.
  // Lent cars don't count as a remaining car.
  if (OwnCarCount(call) < 2 && !call.IsSet("canRemoveLastCar"))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the last car can't be sold");
  Pay(call, call.parameters["items"]);  // players get nothing for a car, so this can only contain prices
  call.Section("cars").EditMap().erase(id);
  call.response.Set("soldCarID", id);
}

void InitAccount(Call& call) {
  call.Section("cars") = Value::Map{};
  call.Section("carParts") = Value::Map{};
}

void AddToProfile(Call& call) {
  // Builds the whole answer even if the garage is hidden, since this also applies the repairs and
  // computes "carHash", which stays in the response.
  RespondWithGarage(call);
  if (!call.IsSet("hideGarage")) return;
  // The game has the garage already, and only needs the hash.
  for (auto member : {"cars", "carParts"}) call.response.EditMap().erase(member);
}

const CallGroup garage(
    {.calls = {{"carGetAllDetails", GetAllDetails}, {"carGetDetails", GetDetails}, {"carAdd", Add}, {"carSell", Sell}},
        .initAccount = InitAccount,
        .addToProfile = AddToProfile});

}  // namespace

Table::Row CarSettings() { return Table::Of("cars/Settings").First(); }
Table::Row ModelOf(const Value& car) { return Table::Of("cars/car").Find(car["name"].AsText()); }

// ---- the player's cars

Value& FindCar(Call& call, const std::string& id) {
  // The returned reference points into the account, so changes through it are kept. It must not be
  // used after the car has been erased.
  auto& cars = call.Section("cars").EditMap();
  const auto found = cars.find(id);
  if (found == cars.end()) throw Refusal(ErrorCode::GARAGE_CAR_DOES_NOT_EXIST, "the player has no car " + id);
  RepairOverTime(found->second, call.now);
  return found->second;
}

void RespondWithCar(Call& call, const std::string& id) {
  call.response.Set("carID", id);
  call.response.Set("carDetails", FindCar(call, id));
}

Value PublicCarData(const Call& call, const std::string& id) {
  const Value& car = call.account["cars"][id];
  return Value::Map{{"display", car["display"].AsText()}, {"pi", car["pi"].AsLong()}};
}

// Only the presence of the member counts, not its time: a car stays lent until "loanExpires" is
// erased, as KeepLentCar does.
bool IsLent(const Value& car) { return car.Has("loanExpires"); }

bool HasCar(const Call& call, const std::string& model) { return !OwnCarId(call, model).empty(); }

// Skipping lent cars lets a player buy a model that is on loan at the moment, which is how
// KeepLentCar can meet two cars of one model.
std::string OwnCarId(const Call& call, const std::string& model) {
  for (auto& [id, car] : call.account["cars"].AsMap())
    if (car["name"].AsText() == model && !IsLent(car)) return id;
  return "";
}

int64_t OwnCarCount(const Call& call) {
  return std::ranges::count_if(call.account["cars"].AsMap(), [](auto& car) { return !IsLent(car.second); });
}

void KeepLentCar(Call& call, const std::string& id) {
  Value& lentCar = FindCar(call, id);
  lentCar.EditMap().erase("loanExpires");
  auto& cars = call.Section("cars").EditMap();
  // The search has to leave out the car itself, which has the same name and would otherwise be
  // found and then erased.
  const auto bought =
      std::ranges::find_if(cars, [&](auto& car) { return car.first != id && car.second["name"] == lentCar["name"]; });
  if (bought == cars.end()) return;

  Value& boughtCar = bought->second;
  const bool hasMoreUpgrades = lentCar["upgrade"].AsDouble() > boughtCar["upgrade"].AsDouble();
  // With the lent car at upgrade 5 and the bought one at 3, the bought car gets 5 and the matching
  // "pi". At equal levels it stays as it is. Its id and look remain in either case.
  if (hasMoreUpgrades) {
    for (auto member : {"upgrade", "pi"}) boughtCar.Set(member, lentCar[member]);
  }
  // From here on the passed id is no longer in the garage, and the reference lentCar is invalid.
  cars.erase(id);
}

// ---- new cars

std::string AddCar(Call& call, const std::string& model, const std::string& look, int64_t preset) {
  // These checks come before the car is stored, so a refusal by them leaves the garage unchanged.
  // AddCarsAndParts relies on this when it goes on after a failed car.
  if (!Table::Of("cars/car").Find(model)) throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "unknown car: " + model);
  if (HasCar(call, model)) throw Refusal(ErrorCode::CAR_ALREADY_OWNED, "the player already has a " + model);
  CheckLookLength(look);
  const std::string id = engine::ToHex(engine::SecureRandom(12));
  // A preset of 0 or less becomes 1.
  Value& car = call.Section("cars").Set(id,
      Value::Map{{"name", model}, {"display", look}, {"upgrade", 0}, {"preset", std::max<int64_t>(1, preset)},
          {"slots", int64_t(CarSettings().Number("freeBodykitSlots"))}, {"bodykitSlots", Value::Map{}}});
  SetDamage(call, car, 0);
  return id;
}

// Adds a car that the call lists, and returns it with its id. Refuses cars that the player hasn't won.
static Value AddListedCar(Call& call, const std::string& model, const Value& listed, const CarsAndParts& won) {
  // With the default empty list of won cars, as in Add, each listed car depends on AcceptUnearned.
  const bool isWon = std::ranges::count(won.models, model);
  if (!isWon && !AcceptUnearned(call, "the car " + model)) throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "the player hasn't won it");
  const std::string id = AddCar(call, model, listed["carDisplay"].AsText(), listed["preset"].AsLong());
  Value& car = FindCar(call, id);
  // AddCar doesn't set "pi", so it is added here, as in AddFirstCar.
  car.Set("pi", listed["pi"].AsLong());
  // A copy, so that the id goes into the response but not into the stored car, where the map's key
  // already holds it.
  Value added = car;
  added.Set("id", id);
  return added;
}

void AddCarsAndParts(Call& call, const CarsAndParts& won) {
  const Value& listedCars = call.parameters["carsAdd"];
  Value::List added, failed;
  for (auto& [model, listed] : listedCars.AsMap()) {
    try {
      added.push_back(AddListedCar(call, model, listed, won));
    } catch (const Refusal& refusal) {  // the other cars are added nevertheless
      failed.push_back(Value::Map{{"carName", model}, {"reason", refusal.what()}});
    }
  }
  if (listedCars.Count()) call.response.Set("carsAdd", Value::Map{{"success", added}, {"failed", failed}});
  // Runs even if some or all of the listed cars have failed.
  UnlockParts(call, call.parameters["carParts"], won.parts);
}

}  // namespace server
