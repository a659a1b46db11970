/*
 * Shows the running race in an ImGui window and lets the tester pause, restart, extend or stop it.
 * Events of the race only update a few fields, such as the last statistic or whether an extension
 * is on offer, and drawing reads them. Draw first handles a race that has ended, then builds the
 * window, and carries out a restart only after the window is finished. The handlers attached in
 * AtEnable must be detached in AtDisable, which also resets the tools.
 */
#include "tools/tester/EngineTestGamePanel.h"
#include <imgui/imgui.h>
#include "game/data/races/DStatsTracking.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/UIPopupManager.h"
#include "tools/tester/EngineTestController.h"
#include "tools/tester/EngineTestUI.h"
#include "ui/hud/RaceExtenderPopup.h"

namespace KovraEngine {

void EngineTestGamePanel::AtEnable() {
  DeveloperPanel::AtEnable();
  // The tools are made once and survive disabling. The fields set by events start afresh;
  // timeAdded keeps its old value, but a timeAddedUntil of 0 hides it.
  if (tools.empty()) tools = RaceTool::MakeAll();
  lastStat.clear();
  timeAddedUntil = 0;
  canExtend = isOver = false;
  GameEvents::EngineHUDEventTriggered.Add<&EngineTestGamePanel::OnHUDEvent>(this);
  GameEvents::EngineStateChanged.Add<&EngineTestGamePanel::OnStateChanged>(this);
}

void EngineTestGamePanel::AtDisable() {
  // Mirrors AtEnable. Without this, the events would go on calling a disabled panel.
  GameEvents::EngineHUDEventTriggered.Remove<&EngineTestGamePanel::OnHUDEvent>(this);
  GameEvents::EngineStateChanged.Remove<&EngineTestGamePanel::OnStateChanged>(this);
  ResetTools();
  DeveloperPanel::AtDisable();
}

void EngineTestGamePanel::ResetTools() {
  for (auto& tool : tools) tool->Reset();
}

// ---- events of the race

void EngineTestGamePanel::OnStateChanged(const EngineStateEvent& event) {
  if (event.newState == ENGINESTATE::reload) ResetTools();  // the race restarts itself, with new cars and a new camera
}

// Returns true for statistics that appear in the results, except destruction if it is the goal, since DrawGoals shows it already.
static bool IsListed(const DStatsTracking& stat) {
  const bool isDestruction = stat.id == Data_Gameplay::StatsTracking().Destruction()->id;
  // The race is only asked if the statistic is destruction, so currentRace must be set by then.
  const bool isGoal = isDestruction && GameEngine::currentRace->IsModeDestruction();
  return stat.showInResults && !isGoal;
}

static std::string Describe(const EngineHUDEvent& statsUpdate) {
  // Only the number passes through the buffer. The message is joined as a string, so its length
  // isn't limited.
  char value[64];
  std::snprintf(value, sizeof value, ": %.2f", statsUpdate.eventParam);
  return statsUpdate.eventMessage + value;
}

void EngineTestGamePanel::OnHUDEvent(const EngineHUDEvent& event) {
  constexpr double timeAddedDuration = 3;  // s
  switch (event.eventType) {
    // If the engine restarts the race at its end, this event doesn't count as the end, and the
    // panel stays open.
    case HUD_EVENT_TYPE::exit: isOver = !GameEngine::Instance()->restartsAtEnd; break;
    case HUD_EVENT_TYPE::statsUpdate:
      // The event must carry exactly a Row<DStatsTracking>, since any_cast throws an exception for
      // any other type.
      if (IsListed(*std::any_cast<Row<DStatsTracking>>(event.eventObject))) lastStat = Describe(event);
      break;
    case HUD_EVENT_TYPE::countdownTimeExtend:
    case HUD_EVENT_TYPE::timeAdded:
      timeAdded = event.eventParam;
      // Time added at 100 s is shown until 103 s. Another extension in between replaces the amount
      // and starts the 3 s again.
      timeAddedUntil = engine::Clock::realTime + timeAddedDuration;
      break;
    case HUD_EVENT_TYPE::raceExtenderShown: canExtend = true; break;
    case HUD_EVENT_TYPE::raceExtenderClosed: canExtend = false; break;
    default: break;
  }
}

void EngineTestGamePanel::ExtendRace() {
  const engine::Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault();
  const auto popup = popups ? popups->GetPopupInstance<UI::RaceExtenderPopup>(UIPopupType::Races_Extender) : nullptr;
  constexpr float fullHealth = 1;
  if (popup) popup->Accept(fullHealth);  // also closes the popup, which would end the race when its time is up
  else GameEngine::Instance()->RaceExtenderAccept(fullHealth);
  // Hides the button from the next frame on, without waiting for the raceExtenderClosed event.
  canExtend = false;
}

// ---- drawing

void EngineTestGamePanel::DrawGoals() {
  DRace& race = *GameEngine::currentRace.Get();
  // A race that has both takedown modes only gets the endless line. Destruction is tested
  // separately, so it can appear below either.
  if (race.IsModeEndlessTakedown())
    ImGui::Text("Points: %.0f, takedowns: %d", float(LevelGoalCheck::EndlessTakedownScore), LevelGoalCheck::NumTakedowns());
  else if (race.IsModeTakedown())
    ImGui::Text("Takedowns: %d/%d", LevelGoalCheck::NumTakedowns(), LevelGoalCheck::RequiredTakedowns());
  if (race.IsModeDestruction())
    ImGui::Text("Destruction: %d/%d", GameEngine::PlayerCar()->DestructionPoints(), race.destructionTarget);

  const bool hasCountdown =
      race.IsModeEndlessTakedown() || race.IsModeEndlessDistance() || race.IsModeTimeTrial() || race.IsModeSurvivalWithTimer();
  if (!hasCountdown) return;
  // The largest float marks a race without a limit.
  if (race.timeLimit == std::numeric_limits<float>::max()) return ImGui::TextUnformatted("Unlimited Time");
  // Below zero the display stays at 0.0, for example when -0.3 s are left.
  ImGui::Text("Time left: %.1f", std::max(GameEngine::Instance()->TimeLeft(), 0.f));
}

static void DrawBars(DriftCar& car) {
  const ImVec2 size(ImGui::GetFontSize() * 14, 0);  // a height of 0 suits the text
  // Limits the bar and the percentage, not the metres: a progress of 1.02 is shown as 100.00%,
  // beside the full distance.
  const float progress = engine::Clamp01(car.TrackProgressP());
  char distance[64];
  std::snprintf(distance, sizeof distance, "Distance: %d m (%.2f%%)", int(car.TrackProgressVal()), progress * 100);
  ImGui::ProgressBar(progress, size, distance);

  const DriftHandling& handling = *car.Handling();
  const float boost = handling.IsBoosting() ? handling.BoostLeftTimer() : handling.BoostP();  // rest of the boost, or filled meter
  ImGui::ProgressBar(boost, size, "Boost");
  ImGui::ProgressBar(car.HealthP(), size, "Health");
}

// Needs the player's car and currentRace, which Draw has checked before it calls DrawRace.
void EngineTestGamePanel::DrawStatus() {
  const GameEngine::Car car = GameEngine::PlayerCar();
  const engine::Ref<TrackPiece> piece = car->CurrentTrackPiece();
  ImGui::TextUnformatted(piece ? piece->object->name.c_str() : "No Track Piece!");
  ImGui::Text("%d %s", int(car->GetLocalizedVisualSpeed()), UserSettingsData::SpeedUnitName().c_str());
  ImGui::Text("Time: %.2f", GameEngine::Instance()->TimeElapsed());
  DrawGoals();
  if (engine::Clock::realTime < timeAddedUntil) ImGui::Text("+ %.1f", timeAdded);
  ImGui::TextUnformatted(lastStat.empty() ? "-" : lastStat.c_str());  // always a line, so that the elements below don't move
  DrawBars(*car);
}

void EngineTestGamePanel::DrawTools() {
  ImGui::PushItemWidth(ImGui::GetFontSize() * 9);
  for (auto& tool : tools) {
    // Gives each tool its own id scope, so that equal labels in two tools don't clash.
    ImGui::PushID(tool->Title());
    if (ImGui::CollapsingHeader(tool->Title())) tool->Draw();
    ImGui::PopID();
    // Runs even if the header is collapsed, so that a tool keeps working while its controls are
    // hidden.
    tool->EachFrame();
  }
  ImGui::PopItemWidth();
}

void EngineTestGamePanel::BeginWindow() {
  const ImVec2 screen = ImGui::GetIO().DisplaySize;
  const ImVec2 topRight(screen.x * .99f, screen.y * .12f);  // below the strip at the top of the HUD
  // The pivot (1, 0) places the window's top right corner at this point, which is (1900.8, 129.6)
  // on a screen of 1920 x 1080. Setting it in each frame makes it follow the screen size.
  ImGui::SetNextWindowPos(topRight, ImGuiCond_Always, /*pivot=*/ImVec2(1, 0));
  const float width = ImGui::GetFontSize() * 21;
  // Equal minimum and maximum widths fix the width, while the height follows the contents.
  ImGui::SetNextWindowSizeConstraints(ImVec2(width, 0), ImVec2(width, FLT_MAX));
  ImGui::SetNextWindowBgAlpha(.7f);
  // ImGui takes the window's id from "###race" alone, so the visible name can change without
  // creating a new window.
  ImGui::Begin((ui->Name() + "###race").c_str(), nullptr,
      ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoScrollbar | ImGuiWindowFlags_NoFocusOnAppearing);
}

bool EngineTestGamePanel::DrawRace(const GameEngine& race) {
  DrawStatus();

  if (ImGui::Button(race.EngineState() == ENGINESTATE::paused ? "Resume" : "Pause")) ui->TogglePause();
  ImGui::SameLine();
  const bool mustRestart = ImGui::Button("Restart");
  // This can only clear the flag. After any other engine state, a new raceExtenderShown event is
  // needed to bring the button back.
  canExtend &= race.EngineState() == ENGINESTATE::playerDied;  // false once the player has decided
  if (canExtend) {
    ImGui::SameLine();
    if (ImGui::Button("Extend")) ExtendRace();
  }

  DrawTools();
  if (DriftCar::DBES_raceDebug) carDebug.Draw();
  return mustRestart;
}

void EngineTestGamePanel::Draw() {
  // Leaves before BeginWindow, so no ImGui::End is due.
  if (isOver) return ui->StopGame();

  BeginWindow();
  engine::Ref<GameEngine> race;
  // TryGetInstance must come first, since it fills race for the next test. As long as one of these
  // is missing, the window still offers "Stop".
  const bool isRunning =
      GameEngine::TryGetInstance(race) && race->CarManager() && GameEngine::PlayerCar() && GameEngine::currentRace;
  const bool mustRestart = isRunning && DrawRace(*race);
  if (ImGui::Button("Stop")) ui->StopGame();
  if (EngineTestProfileExtensions::True(ui->Profile()->diagnostics, &EngineTestProfile::Diagnostics::displayFPS)) fps.Draw();
  ImGui::End();

  if (mustRestart) ui->ResetGame();  // after the tools, which use the cars of the current race
}

}  // namespace KovraEngine
