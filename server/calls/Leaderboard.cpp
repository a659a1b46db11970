#include "server/calls/Leaderboard.h"
#include "engine/core/Random.h"
#include "server/Tables.h"
#include "server/calls/Names.h"

namespace server {

static constexpr size_t driverCount = 220;
static constexpr int64_t firstOwnDriver = 1'000'000'000;  // no player has such an id

// Those whom players meet in races. Bosses have a second row of the same name.
static std::vector<Table::Row> KnownDrivers() {
  std::vector<Table::Row> drivers;
  std::set<std::string> names;
  for (const Table::Row& row : Table::Of("gameplay/OpponentCharacter").Rows())
    if (names.insert(row["@languages"]).second) drivers.push_back(row);
  return drivers;
}

Leaderboard::Leaderboard(int32_t seed, int64_t lowest, int64_t highest, const Counted& counted) {
  engine::RandomGenerator random(seed);
  const auto known = KnownDrivers();
  const auto madeUpName = [](const char* part, size_t number) {
    return NameParts()[part][number % NameParts()[part].Count()].AsText();
  };
  while (rows.size() < driverCount) {  // after those that are known others in their cars
    const bool isKnown = rows.size() < known.size();
    const auto driver = known[rows.size() % known.size()];
    const double share = std::pow(random.Value(), 3) * (isKnown ? 1 : .6);  // few are very good
    const std::string name =
        isKnown ? driver["@languages"] : madeUpName("first", rows.size() * 7) + madeUpName("last", rows.size() * 5);
    const Value car = Value::Map{{"display", driver["carVisuals"]}, {"pi", 400 + int(500 * share)}};
    const Value account = Value::Map{{"userID", firstOwnDriver + std::ssize(rows)},
        {"profile", Value::Map{{"displayName", name}, {"country", driver["countryCode"]}, {"avatar", random.Range(1, 12)}}}};
    const int64_t score = lowest + int64_t(double(highest - lowest) * share);
    Add(account, score, car, counted.name.empty() ? Value() : Value(Value::Map{{counted.name, score / counted.scoreForEach}}));
  }
}

void Leaderboard::Add(const Value& account, int64_t score, const Value& car, const Value& details) {
  const Value& person = account["profile"];
  Value scoreDetails = details;
  scoreDetails.Set("score", score);
  rows.push_back(Value::Map{{"position", 0}, {"userID", account["userID"]}, {"name", person["displayName"]},
      {"country", person["country"]}, {"avatarID", person["avatar"]}, {"carDetails", car.IsMap() ? car : Value(Value::Map{})},
      {"scoreDetails", std::move(scoreDetails)}});
}

void Leaderboard::Rank() {
  std::ranges::stable_sort(rows, std::greater(), [](const Value& row) { return row["scoreDetails"]["score"].AsLong(); });
  for (size_t i = 0; i < rows.size(); ++i) rows[i].Set("position", i + 1);
}

const Value& Leaderboard::RowOf(const Value& account) const {
  static const Value none;
  const auto found = std::ranges::find(rows, account["userID"], [](const Value& row) -> const Value& { return row["userID"]; });
  return found == rows.end() ? none : *found;
}

void Leaderboard::Answer(Call& call) const {
  const int64_t perPage = std::clamp<int64_t>(call.Number("perPage"), 1, 250),
                first = (std::clamp<int64_t>(call.Number("page"), 1, 1000) - 1) * perPage;
  Value::List page;
  for (int64_t i = first; i < std::min(first + perPage, int64_t(std::ssize(rows))); ++i) page.push_back(rows[size_t(i)]);
  call.answer.Set("items", std::move(page));
  if (!RowOf(call.account).IsNone()) call.answer.Set("userStats", RowOf(call.account));
}

}  // namespace server
