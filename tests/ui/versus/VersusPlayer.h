#pragma once
#include <string>
#include <utility>
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/versus/RaceListVersusPanel.h"

// A player in the versus mode for four. Tests choose what the server reports about the player's points and league.
struct VersusPlayer : Interface {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const engine::Shared<VersusInfo> info = engine::MakeShared<VersusInfo>(versus);
  VersusPlayer() { Storage::User().ProgressData().AddEventInfo(info); }

  Row<DVersusLeague> League(int number) const {
    return versus->leagues.at(size_t(number) - 1);
  }  // number: from 1, as players see it

  // ---- reports of the server
  // moreData: further fields of the report, such as "bestLeague"
  void SetScore(int score, engine::Value::Map moreData = {}) { info->ParseServerData(Report(score, std::move(moreData))); }
  void EndRace(int pointsBefore, int pointsAfter) {
    SetScore(pointsBefore);
    info->UpdateRaceEndVersusData(Report(pointsAfter, {{"change", pointsAfter - pointsBefore}}));
  }

  // ---- the leagues on the race tab
  engine::Ref<engine::SceneObject> list;  // the contents of the race tab; null until CreatePanel
  // Creates the race tab's list. Returns the panel in it that shows the leagues as cards, which appear with its Initialize.
  engine::Ref<UI::Home::RaceListVersusPanel> CreatePanel() {
    list = engine::Templates::Make("home/RaceListModule", screens->Canvas()->object);
    return list->Get<UI::Home::RaceListVersusPanel>(engine::Scope::Descendants, engine::Inactive::Include);
  }

 private:
  engine::Value Report(int score, engine::Value::Map data) const {
    data["league"] = versus->GetLeagueByScore(score)->id;
    data["score"] = score;
    return data;
  }
};
