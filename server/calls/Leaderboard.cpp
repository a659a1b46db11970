#include "server/calls/Leaderboard.h"
#include "engine/core/Random.h"
#include "engine/core/Split.h"
#include "server/Listing.h"
#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Drivers.h"
#include "server/calls/Names.h"

namespace server {

// ---- the game's drivers

// Returns the character's name from a text with name and role: "name|role"
static std::string NameOf(const Table::Row& character) { return engine::Split(character["@languages"], '|').front(); }

// Returns the drivers whom players meet in races, except characters of the story and takedown targets. Some drivers have two rows,
// of which only the first counts.
static std::vector<Table::Row> FindKnownDrivers() {
  std::set<std::string> excludedNames;  // characters of the story, and then also the drivers found so far
  for (const Table::Row& character : Table::Of("ui/Character").Rows()) excludedNames.insert(NameOf(character));
  std::vector<Table::Row> drivers;
  for (const Table::Row& row : Table::Of("gameplay/OpponentCharacter").Rows()) {
    const bool isRacer = row["takedownHUDIcon"] == "Racer";
    const std::string& name = row["@languages"];  // the column of the translated names
    const bool isNew = isRacer && excludedNames.insert(name).second;
    if (isNew) drivers.push_back(row);
  }
  return drivers;
}

static std::string MadeUpName(size_t driver) {
  const Value& parts = NameParts();
  const auto part = [&](const char* list, size_t index) {
    return parts[list][index % std::max<size_t>(1, parts[list].Count())].AsText();
  };
  return part("first", driver * 7) + part("last", driver * 5);  // neighbours differ in both words
}

// ---- their cars

enum class Upgrades { None, All };

// Returns "civic" of "Car=civic;Paint=…".
static std::string CarOf(const std::string& look) {
  constexpr std::string_view prefix = "Car=";  // each look begins with it
  return engine::Split(look, ';').front().substr(prefix.size());
}

// Returns the car's performance index; 0 if players can't own the car.
static double PerformanceIndexOf(const std::string& look, Upgrades upgrades) {
  const auto car = Table::Of("upgrades/UpgradeData").Find(CarOf(look));
  if (!car) return 0;
  const std::string suffix = upgrades == Upgrades::All ? "Max" : "Min";  // "speedMin", "speedMax"
  const auto stat = [&](const char* name) { return car.Number(name + suffix); };
  const auto weight = [](const char* property) { return Table::Of("upgrades/PIWeights").Find(property).Number("formulaWeight"); };
  return Table::Of("upgrades/Settings").First().Number("basePI") + weight("Power") * (stat("speed") + stat("accel")) / 2 +
      weight("Handling") * stat("handling") + weight("Boost") * stat("boostSpeed");
}

// Returns the look of a car that can have this performance index: the driver's own car if possible, or else the car of the next
// driver for whom that is true. If there is none, returns the look of the driver's own car.
static std::string LookOfCarWith(int64_t performanceIndex, const std::vector<Table::Row>& characters, size_t driver) {
  constexpr int margin = 3;  // PI; some upgrade curves end slightly below their maximum
  for (size_t i = 0; i < characters.size(); ++i) {
    const std::string& look = characters[(driver + i) % characters.size()]["carVisuals"];
    const double highest = PerformanceIndexOf(look, Upgrades::All) - margin;
    if (PerformanceIndexOf(look, Upgrades::None) <= performanceIndex && performanceIndex <= highest) return look;
  }
  return characters[driver % characters.size()]["carVisuals"];
}

// ---- the leaderboard

Leaderboard::Leaderboard(const Call& call, const std::string& id, const DriverScores& driverScores, const ScoreInfo& scoreInfo)
    : transaction(call.transaction), id(id), scoreInfo(scoreInfo), player(call.PlayerId()), characters(FindKnownDrivers()) {
  AddDrivers(driverScores);
  FindOwnRow(Listing::Of(call.account));
}

// Adds the game's drivers: first those whom players know, then those with made-up names.
void Leaderboard::AddDrivers(const DriverScores& scores) {
  constexpr int skillExponent = 3;        // few drivers are very good
  constexpr double maxUnknownSkill = .6;  // drivers with made-up names reach 60% of the best score
  engine::RandomGenerator random(scores.seed);
  const auto range = double(scores.highest - scores.lowest);
  for (int64_t index = 0; index < driverCount; ++index) {
    const double maxSkill = index < std::ssize(characters) ? 1 : maxUnknownSkill;
    const double skill = std::pow(random.Value(), skillExponent) * maxSkill;
    drivers.push_back({scores.lowest + int64_t(range * skill), index, random.Range(1, avatarCount + 1)});
  }
  std::ranges::stable_sort(drivers, std::greater(), &Driver::score);
}

void Leaderboard::FindOwnRow(const Listing& ownListing) {
  const auto standing = ownListing.standings.find(id);
  if (standing == ownListing.standings.end()) return;
  ownRow = engine::ReadJson(standing->second.row);
  const int64_t score = standing->second.score;
  const int64_t driversAhead = std::ranges::count_if(drivers, [=](auto& driver) { return driver.score >= score; });
  ownRow.Set("position", 1 + driversAhead + transaction.CountAbove(id, score, player));
}

Value Leaderboard::RowOf(const Value& account, int64_t score, const Value& car, const Value& details) {
  const Value& profile = account["profile"];
  Value scoreDetails = details;
  scoreDetails.Set("score", score);
  return Value::Map{{"position", 0}, {"userID", account["userID"]}, {"name", profile["displayName"]},
      {"country", profile["country"]}, {"avatarID", profile["avatar"]}, {"carDetails", car.IsMap() ? car : Value(Value::Map{})},
      {"scoreDetails", std::move(scoreDetails)}};
}

Value Leaderboard::RowOf(const Driver& driver) const {
  const auto index = size_t(driver.index);
  const Table::Row character = characters[index % characters.size()];
  const std::string name = index < characters.size() ? character["@languages"] : MadeUpName(index);
  const Value account = Value::Map{{"userID", firstRankedDriver + driver.index},
      {"profile", Value::Map{{"displayName", name}, {"country", character["countryCode"]}, {"avatar", driver.avatar}}}};

  // Adds some variation, so that drivers with similar scores have different cars. The prime factor spreads successive drivers over
  // the whole range.
  constexpr int64_t maxVariation = 100;  // PI
  const int64_t variation = driver.index * 37 % maxVariation;
  const int64_t performanceIndex = scoreInfo.performanceIndex(driver.score) + variation;
  const Value car = Value::Map{{"display", LookOfCarWith(performanceIndex, characters, index)}, {"pi", performanceIndex}};
  Value details;
  if (!scoreInfo.countedItem.empty()) details = Value::Map{{scoreInfo.countedItem, driver.score / scoreInfo.scorePerItem}};
  return RowOf(account, driver.score, car, details);
}

Value::List Leaderboard::Rows(int64_t first, int64_t count) const {
  struct Entry {
    int64_t score;
    int64_t player;  // 0: one of the game's drivers
    std::function<Value()> row;
  };
  std::vector<Entry> entries;
  for (auto& driver : drivers) entries.push_back({driver.score, 0, [&] { return RowOf(driver); }});
  if (!ownRow.IsNone()) entries.push_back({ownRow["scoreDetails"]["score"].AsLong(), player, [&] { return ownRow; }});

  // Players who are certainly on earlier pages aren't read. For example, the game's 220 drivers and the caller take at most 221 of
  // the 300 places before place 301, so at least the best 79 other players are there.
  const int64_t skippedPlayers = std::max<int64_t>(0, first - std::ssize(entries));
  for (auto& other : transaction.Standings(id, player, skippedPlayers, first - skippedPlayers + count))
    entries.push_back({other.score, other.account, [row = std::move(other.row)] { return engine::ReadJson(row); }});

  // At equal scores, the game's drivers and earlier players are ahead. The drivers keep their order, so that each of them is only
  // on one page.
  std::ranges::stable_sort(
      entries, [](const Entry& a, const Entry& b) { return a.score != b.score ? a.score > b.score : a.player < b.player; });

  Value::List rows;
  const int64_t end = std::min(first + count, skippedPlayers + std::ssize(entries));
  for (int64_t place = first; place < end; ++place) {
    rows.push_back(entries[size_t(place - skippedPlayers)].row());
    rows.back().Set("position", place + 1);
  }
  return rows;
}

void Leaderboard::Respond(Call& call) const {
  const int64_t perPage = std::clamp<int64_t>(call.Number("perPage"), 1, 250);
  const int64_t first = (std::clamp<int64_t>(call.Number("page"), 1, 1000) - 1) * perPage;
  call.response.Set("items", Rows(first, perPage));
  if (!ownRow.IsNone()) call.response.Set("userStats", ownRow);
}

}  // namespace server
