#pragma once
#include <string>
#include <utility>
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/versus/RaceListVersusPanel.h"

// A player in the versus mode for four. Tests choose the points that the server reports, before and after a race.
struct VersusPlayer : Interface {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const engine::Shared<VersusInfo> info = engine::MakeShared<VersusInfo>(versus);
  engine::Ref<engine::SceneObject> list;  // null until CreatePanel
  VersusPlayer() { Storage::User().ProgressData().AddEventInfo(info); }

  // Receives the player's score and league from the server. furtherData: more fields of the server's answer, such as "rank".
  void SetScore(int score, engine::Value::Map furtherData = {}) { info->ParseServerData(Standing(score, std::move(furtherData))); }
  void EndRace(int pointsBefore, int pointsAfter) {
    SetScore(pointsBefore);
    info->UpdateRaceEndVersusData(Standing(pointsAfter, {{"change", pointsAfter - pointsBefore}}));
  }
  // Creates the list of the race tab. Returns the panel in it that shows the versus leagues as cards.
  engine::Ref<UI::Home::RaceListVersusPanel> CreatePanel() {
    list = engine::Templates::Make("home/RaceListModule", screens->Canvas()->object);
    return list->Get<UI::Home::RaceListVersusPanel>(engine::Scope::Descendants, engine::Inactive::Include);
  }

 private:
  engine::Value Standing(int score, engine::Value::Map data) const {
    data["league"] = versus->GetLeagueByScore(score)->id;
    data["score"] = score;
    return data;
  }
};
