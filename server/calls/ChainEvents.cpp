/*
 * Works out from the clock alone which chapters run, so no schedule is stored. ChaptersByHost
 * joins the order of the event file with the hosts in the sheet and leaves out events without a
 * row. The other functions derive the chapters of a period, the chapter before a given one and the
 * start time from its groups.
 */
#include "server/calls/ChainEvents.h"
#include "server/LiveFile.h"

namespace server {

static const Value& AllEvents() {
  static LiveFile file("server/chainEvents.json");
  return file.Read();
}

Table::Row ChainEventRow(const std::string& id) { return Table::Of("events/ChainEvents").Find(id); }

const Value& ChainEventData(const std::string& id) {
  static const Value none;
  for (auto& event : AllEvents().AsList())
    if (event["id"].AsText() == id) return event;
  return none;
}

// Keeps the order of the file, which has to list each host's events one after another.
std::vector<std::vector<std::string>> ChaptersByHost() {
  std::vector<std::vector<std::string>> hosts;
  std::string previousHost;
  for (auto& event : AllEvents().AsList()) {
    const std::string& id = event["id"].AsText();
    const Table::Row row = ChainEventRow(id);
    if (!row) continue;
    const std::string& host = row["characterId"];
    // A host whose events are split up in the file would get two groups, and so two turns.
    if (host != previousHost) hosts.emplace_back();
    hosts.back().push_back(id);
    previousHost = host;
  }
  return hosts;
}

std::vector<std::string> ChaptersInPeriod(int64_t periodNumber) {
  const auto hosts = ChaptersByHost();
  // With 3 hosts, period 7 gets group 1. Another number of hosts can change the host of the
  // running period.
  return hosts.empty() ? std::vector<std::string>() : hosts[size_t(periodNumber) % hosts.size()];
}

std::string RequiredChapter(const std::string& id) {
  for (auto& chapters : ChaptersByHost()) {
    const auto chapter = std::ranges::find(chapters, id);
    if (chapter != chapters.end()) return chapter == chapters.begin() ? "" : *(chapter - 1);
  }
  return "";
}

int64_t ChainEventStart(const std::string& id, int64_t now) {
  const int64_t periodNumber = ChainPeriodAt(now);
  const int64_t start = periodNumber * chainPeriodDuration;
  // Period 5 starts on day 20, so its chapters run on days 20 to 22, and day 23 gives 0.
  const bool isRunning = now < start + chainEventDuration && std::ranges::count(ChaptersInPeriod(periodNumber), id);
  return isRunning ? start : 0;
}

}  // namespace server
