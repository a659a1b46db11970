/*
 * Plays through days of the game against a server that starts once and keeps running while the
 * game restarts around it. PlayDay repeats the same cycle: PlayVisit sets up a bench, signs in and
 * plays, Quit takes everything down, and the server's clock moves on. Failures and novelties
 * collect in the report, which starts empty each day, whereas reportedIds lasts as long as the
 * player, so that nothing in it is announced twice.
 */
#include "tests/player/RegularPlayer.h"
#include "engine/core/Program.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/ServerAnswers.h"
#include "tests/player/ProgressTable.h"
#include "tests/toolkit/framework/PopupsOnly.h"

using namespace engine;

RegularPlayer::RegularPlayer(int seed, bool watchesAdverts) : random(seed), watchesAdverts(watchesAdverts) {
  server.Start(0, Files::DataFolder());
}
RegularPlayer::~RegularPlayer() = default;

bool RegularPlayer::Request(const std::string& action, const std::function<void(const delegateLoaded& onAnswer)>& request) {
  const std::optional<int> error = TryAwaitAnswer(request, /*seconds=*/10);
  // An empty optional means that no answer came in time. It never equals SUCCESS, so both kinds of
  // failure continue below.
  if (error == ErrorCode::SUCCESS) return true;
  report.news.push_back("FAILED: " + action + (error ? " with " + std::to_string(*error) : " without an answer"));
  return false;
}

// ---- days

RegularPlayer::Report RegularPlayer::PlayDay() {
  constexpr int visits = 3;
  constexpr int64_t hour = 3600;  // s
  ++day;
  racesToday = 0;
  report = {};
  for (int visit = 1; visit <= visits; ++visit) {
    PlayVisit();
    // Has to be read before Quit ends the session. Each visit overwrites the line, so the day's
    // last one remains.
    report.progress = std::to_string(day) + '\t' + ProgressValues();
    Quit();
    const bool isEvening = visit == visits;
    // The pauses add up to a full day: 5 + 5 + 14 = 24 hours.
    server.PassTime(isEvening ? 14 * hour : 5 * hour);
  }
  ReportLog();
  return report;
}

void RegularPlayer::PlayVisit() {
  constexpr int maxRaces = 8;  // per visit; versus races fill up what missions and events leave
  Storage::ServerSettings().SetServerURL(server.Address());
  bench = std::make_unique<RaceBench>();  // the functions that end a race need a GameEngine and the player's car
  MakePopupsOnly();
  bench->AddPlayer("civic");
  bench->race->SetEnabled(false);  // no car drives
  // Without a signed-in user the rest of the visit is skipped; PlayDay still quits and moves the
  // clock. A failed refresh of the events is merely reported.
  if (!Request("signing in", [](auto onAnswer) { Storage::User().InitUserAndServer(onAnswer); })) return;
  Request("refreshing the events", [](auto onAnswer) { Progress().RefreshLiveEvents(onAnswer); });
  UseRewards();
  BuyCards();
  BuyCase();

  // Counts on from the earlier visits: after 5 races today, the limit is 13. Versus races are
  // driven only while missions and events have left room below it.
  const int lastRace = racesToday + maxRaces;
  const bool joinsChain = day % 2 == 1;  // every second day, as an average player would
  DriveMissions();
  if (joinsChain) DriveChain();
  DriveAllSeries();
  DriveChallenges();
  while (racesToday < lastRace && DriveVersus() == Obstacle::None) UseRewards();
  // Collects what the events brought in if the loop above ended without a versus race.
  UseRewards();
  ReportPossessions();
}

void RegularPlayer::Quit() {
  world::Play(2);  // waits for the last server calls
  bench.reset();
  InvokeAll<&Component::AtQuit>();
  Reset();
  // The process lives on after the simulated quit, so the flag must be cleared for the next visit.
  Program::isQuitting = false;
}

// ---- reports

void RegularPlayer::ReportOnce(const std::string& text, const std::string& id) {
  // insert() tells whether the id is new and remembers it in the same step.
  const bool isNew = reportedIds.insert(id.empty() ? text : id).second;
  if (isNew) report.news.push_back(text);
}

void RegularPlayer::ReportLog() {
  for (const std::string& line : log.lines)
    if (line.starts_with("warning: ") || line.starts_with("error: ")) ReportOnce(line);
  // Lines already examined must not be read again the next day.
  log.lines.clear();
}

void RegularPlayer::ReportPossessions() {
  for (auto& [guid, car] : Garage().StoredCars()) ReportOnce("car " + car->CarID());
  for (Row<DMissionArc> arc : Data_Missions::MissionArcs()) {
    const int chapter = Missions().GetMissionArcChapter(arc);
    // The chapter is part of the text, so each newly reached one is news once.
    ReportOnce(arc->id + " chapter " + std::to_string(chapter + 1));
  }
  const auto versus = Progress().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
  // A tier that the player returns to later isn't reported again.
  if (versus) ReportOnce(versus->TierID());
}
