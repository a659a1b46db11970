#include "server/calls/Leaderboard.h"
#include "engine/core/Random.h"
#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Names.h"

namespace server {

static constexpr int64_t driverCount = 220;
static constexpr int64_t firstOwnDriver = 1'000'000'000;  // above all players' ids

// Returns the drivers whom players meet in races, except characters of the story and takedown targets. Some drivers have two rows,
// of which only the first counts.
static std::vector<Table::Row> KnownDrivers() {
  std::vector<Table::Row> drivers;
  std::set<std::string> names;
  for (const Table::Row& row : Table::Of("ui/Character").Rows()) {
    const std::string nameAndRole = row["@languages"];
    names.insert(nameAndRole.substr(0, nameAndRole.find('|')));
  }
  for (const Table::Row& row : Table::Of("gameplay/OpponentCharacter").Rows())
    if (row["takedownHUDIcon"] == "Racer" && names.insert(row["@languages"]).second) drivers.push_back(row);
  return drivers;
}

// Returns a car's performance index without upgrades ("Min") or with all of them ("Max"); 0 if nobody can own the car.
static double PerformanceIndexOf(const std::string& look, const std::string& upgrades) {
  const auto car = Table::Of("upgrades/UpgradeData").Find(look.substr(4, look.find(';') - 4));  // "Car=civic;Paint=…"
  if (!car) return 0;
  const auto stat = [&](const char* name) { return car.Number(name + upgrades); };
  const auto weight = [](const char* property) { return Table::Of("upgrades/PIWeights").Find(property).Number("formulaWeight"); };
  return Table::Of("upgrades/Settings").First().Number("basePI") + weight("Power") * (stat("speed") + stat("accel")) / 2 +
      weight("Handling") * stat("handling") + weight("Boost") * stat("boostSpeed");
}

Leaderboard::Leaderboard(
    const Call& call, const std::string& id, int32_t seed, int64_t lowest, int64_t highest, const ScoreInfo& scoreInfo)
    : transaction(call.transaction), id(id), scoreInfo(scoreInfo), player(call.account["userID"].AsLong()) {
  engine::RandomGenerator random(seed);
  const int64_t characterCount = std::ssize(KnownDrivers());
  for (int64_t index = 0; index < driverCount; ++index) {
    // Few drivers are very good. Those with made-up names, who follow the known ones, reach 60% of the best score at most.
    const double skill = std::pow(random.Value(), 3) * (index < characterCount ? 1 : .6);
    drivers.push_back({lowest + int64_t(double(highest - lowest) * skill), index, random.Range(1, 12)});
  }
  std::ranges::stable_sort(drivers, std::greater(), &Driver::score);

  const Listing listing = Listing::Of(call.account);
  const auto standing = listing.standings.find(id);
  if (standing == listing.standings.end()) return;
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

// Returns the look of a car that can be this strong: of the driver's own car, or else of the next driver for whom that is true.
static std::string LookOfCarWith(int64_t performanceIndex, const std::vector<Table::Row>& characters, size_t driver) {
  constexpr int margin = 3;  // PI; some upgrade curves end slightly below their maximum
  for (size_t i = 0; i < characters.size(); ++i) {
    const std::string& look = characters[(driver + i) % characters.size()]["carVisuals"];
    if (PerformanceIndexOf(look, "Min") <= performanceIndex && performanceIndex <= PerformanceIndexOf(look, "Max") - margin)
      return look;
  }
  return characters[driver % characters.size()]["carVisuals"];
}

static std::string MadeUpName(size_t driver) {
  const Value& parts = NameParts();
  const auto part = [&](const char* list, size_t index) {
    return parts[list][index % std::max<size_t>(1, parts[list].Count())].AsText();
  };
  return part("first", driver * 7) + part("last", driver * 5);
}

Value Leaderboard::RowOf(const Driver& driver) const {
  const auto characters = KnownDrivers();
  const auto index = size_t(driver.index);
  const Table::Row character = characters[index % characters.size()];
  const std::string name = index < characters.size() ? character["@languages"] : MadeUpName(index);
  const Value account = Value::Map{{"userID", firstOwnDriver + driver.index},
      {"profile", Value::Map{{"displayName", name}, {"country", character["countryCode"]}, {"avatar", driver.avatar}}}};

  const int64_t performanceIndex = scoreInfo.performanceIndex(driver.score) + driver.index * 37 % 100;  // varies by up to 99 PI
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
  // At least this many other players are ahead of `first` in any case, so their rows aren't needed.
  const int64_t skipped = std::max<int64_t>(0, first - std::ssize(entries));
  for (auto& other : transaction.Standings(id, player, skipped, first - skipped + count))
    entries.push_back({other.score, other.account, [row = std::move(other.row)] { return engine::ReadJson(row); }});
  std::ranges::sort(
      entries, [](const Entry& a, const Entry& b) {  // at equal scores, the game's drivers and earlier players are ahead
        return a.score != b.score ? a.score > b.score : a.player < b.player;
      });
  Value::List rows;
  for (int64_t i = first; i < std::min(first + count, skipped + std::ssize(entries)); ++i) {
    rows.push_back(entries[size_t(i - skipped)].row());
    rows.back().Set("position", i + 1);
  }
  return rows;
}

void Leaderboard::Respond(Call& call) const {
  const int64_t perPage = std::clamp<int64_t>(call.Number("perPage"), 1, 250);
  const int64_t first = (std::clamp<int64_t>(call.Number("page"), 1, 1000) - 1) * perPage;
  call.response.Set("items", Rows(first, perPage));
  if (!ownRow.IsNone()) call.response.Set("userStats", ownRow);
}

// ---- plausible results

int64_t SecondsDriven(const Call& call) {
  const int64_t duration = call.now - call.account["race"]["began"].AsLong();
  return call.caller.empty() || duration < 0 ? day : duration;
}

void CheckDuration(const Call& call, int64_t minSeconds) {
  if (const int64_t duration = SecondsDriven(call); duration < minSeconds)
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "impossible result after " + std::to_string(duration) + " s");
}

}  // namespace server
