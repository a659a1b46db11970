#include "server/calls/News.h"
#include "server/CallGroup.h"
#include "server/LiveFile.h"
#include "server/calls/ChainEvents.h"

// News from the developers, in assets/server/news.json, and which of them the player has read. News about a chain event is shown
// while the event runs.
namespace server {
namespace {

LiveFile& NewsFile() {
  static LiveFile file("server/news.json");
  return file;
}
const Value& AllNews() { return NewsFile().Read(); }

// News about an event gets a new id in each run: the number of the run's first day × 1000 + the id in the file (below 1000).
constexpr int64_t idsPerRun = 1000;

// Gives news about an event the date and id of the event's current run, so that they count as new each time.
void SetDateOfRun(Value& item, int64_t start) {
  item.Set("dateUTC", start);
  item.Set("id", item["id"].AsLong() + start / day * idsPerRun);
}

// Replaces the texts by those in the player's language, if there are any.
void Translate(Value& item, const std::string& language) {
  const Value texts = item["languages"][language];  // a copy, since the original is erased below
  if (!item["languages"].IsNone()) item.EditMap().erase("languages");
  for (auto& [key, text] : texts.AsMap()) item.Set(key, text);
}

Value::List NewsFor(Call& call) {
  const std::string language = call.account["profile"]["language"].AsText();
  Value::List items;
  for (Value item : AllNews().AsList()) {
    if (item.Has("event")) {
      const int64_t start = ChainEventStart(item["event"].AsText(), call.now);
      if (!start) continue;  // the event isn't running
      SetDateOfRun(item, start);
    }
    Translate(item, language);
    item.Set("viewed", call.account["newsRead"].Has(std::to_string(item["id"].AsLong())) ? 1 : 0);
    if (item["image"].IsText()) item.Set("image", call.Picture(item["image"].AsText()));
    items.push_back(std::move(item));
  }
  std::ranges::stable_sort(items, std::greater(), [](const Value& item) { return item["dateUTC"].AsLong(); });  // the latest first
  return items;
}

void Get(Call& call) { call.response.Set("results", NewsFor(call)); }

void MarkRead(Call& call) {
  const int64_t id = call.Number("newsID");
  const auto isSameItem = [&](int64_t other) { return other % idsPerRun == id % idsPerRun; };
  if (std::ranges::none_of(AllNews().AsList(), [&](const Value& item) { return isSameItem(item["id"].AsLong()); })) return;
  Value::Map& read = call.Section("newsRead").EditMap();
  for (auto entry = read.begin(); entry != read.end();) {  // removes the entries of earlier runs, which are over
    if (isSameItem(std::stoll(entry->first))) entry = read.erase(entry);
    else ++entry;
  }
  read[std::to_string(id)] = call.now;
}

void InitAccount(Call& call) { call.Section("newsRead") = Value::Map{}; }

void AddToProfile(Call& call) { call.response.Set("news", NewsFor(call)); }

const CallGroup news(
    {.calls = {{"newsGet", Get}, {"newsRead", MarkRead}}, .initAccount = InitAccount, .addToProfile = AddToProfile});

}  // namespace

int64_t NewsChangeTime() { return NewsFile().ChangeTime(); }

}  // namespace server
