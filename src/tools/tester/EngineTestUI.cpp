/*
 * Runs the tester's window and the races started from it, as a machine with three modes. Setup
 * must come first: it copies the profile, creates the pages and enters Window. PlayGame and
 * ResetGame start LoadRace, which shows Loading while it awaits the controller's routine and then
 * enters Game, or returns to Window with an error. StopGame also leads back to Window. Draw
 * chooses by mode what appears, and the game panel is enabled only in Game.
 */
#include "tools/tester/EngineTestUI.h"
#include <imgui/imgui.h>
#include "game/data/sheets/cars/car.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "tools/tester/EngineTestController.h"
#include "tools/tester/EngineTestGamePanel.h"
#include "tools/tester/EngineTestPickPanels.h"
#include "tools/tester/EngineTestSetupPanel.h"
#include "ui/hud/GameScreen.h"

namespace KovraEngine {

void EngineTestUI::Setup(
    engine::Ref<EngineTestController> testController, const EngineTestProfile& original, const std::string& profileName) {
  controller = testController;
  // The pages edit this copy, so the caller's profile stays as it was.
  profile = engine::MakeShared<EngineTestProfile>(original);
  name = profileName;
  // The page with the cars identifies them by category and id, such as "Sport/gtx".
  if (const Row<DCar> car = Data_Cars::car().Item(profile->player.vehicle)) profile->player.vehicle = DCar::CarToPopupId(car);

  gameUI = object->Add<EngineTestGamePanel>();
  gameUI->ui = this;

  // Makes a repeated Setup replace the pages instead of adding a second set. ShowSetup relies on
  // the setup page being the first.
  panels.clear();
  panels.push_back(std::make_unique<EngineTestSetupPanel>(*this));  // the first page
  panels.push_back(std::make_unique<EngineTestRacePanel>(*this));
  panels.push_back(std::make_unique<EngineTestTrackPanel>(*this));
  panels.push_back(std::make_unique<EngineTestLevelPanel>(*this));
  panels.push_back(std::make_unique<EngineTestCarPanel>(*this));
  panels.push_back(std::make_unique<EngineTestRivalPanel>(*this));

  ShowSetup();
  SetMode(Mode::Window);
}

void EngineTestUI::ShowSetup() { Show(*panels.front()); }

void EngineTestUI::SetMode(Mode newMode) {
  mode = newMode;
  gameUI->SetEnabled(newMode == Mode::Game);
}

void EngineTestUI::AtDisable() {
  DeveloperPanel::AtDisable();
  // The panel may be disabled before Setup has created gameUI.
  if (gameUI) gameUI->SetEnabled(false);
}

// ---- the race

void EngineTestUI::PlayGame() { StartRoutine(LoadRace(controller->StartRaceAsync(profile))); }

void EngineTestUI::ResetGame() {
  CloseMenus();
  StartRoutine(LoadRace(controller->ResetRaceAsync()));
}

engine::Routine EngineTestUI::LoadRace(engine::Routine loading) {
  SetMode(Mode::Loading);
  std::string thrownError;
  // A failure must not leave the mode at Loading, so it is caught and kept as text for the error
  // message.
  try {
    co_await loading;
  } catch (const std::exception& fault) {
    engine::LogError(fault.what());
    thrownError = std::string(fault.what()) + "\n";
  }
  ValidateRaceLoaded(thrownError);
}

void EngineTestUI::ValidateRaceLoaded(const std::string& thrownError) {
  // The controller's state decides, not the exception: loading can also fail without throwing, and
  // then the log output has to explain it.
  if (controller->RaceLoaded()) return SetMode(Mode::Game);
  error = "Could not start Game!\n" + thrownError + controller->LogOutput();
  SetMode(Mode::Window);
}

void EngineTestUI::TogglePause() {
  engine::Ref<GameEngine> race;
  // Resume checks for the paused state itself, so in a state that is neither running nor paused
  // nothing happens.
  if (GameEngine::TryGetInstance(race) && race->EngineState() == ENGINESTATE::running) race->togglePause(PauseSwitch::On);
  else Resume();
}

void EngineTestUI::Resume() {
  engine::Ref<GameEngine> race;
  if (!GameEngine::TryGetInstance(race) || race->EngineState() != ENGINESTATE::paused) return;
  if (const auto screen = UIScreenManager::GetScreen<UI::GameScreen>(UIScreenType::Game)) screen->HidePauseMenu();
  else race->togglePause(PauseSwitch::Off);
}

void EngineTestUI::CloseMenus() {
  Resume();
  UIPopupManager::CloseAllActivePopups();
}

void EngineTestUI::StopGame() {
  // Comes before StopRace, while the paused race can still be resumed.
  CloseMenus();
  SetMode(Mode::Window);
  controller->StopRace();
}

// ---- drawing

static void DrawLoading() {
  const ImVec2 size = ImGui::GetIO().DisplaySize;
  ImGui::SetNextWindowPos(ImVec2(size.x / 2, size.y / 2), ImGuiCond_Always, ImVec2(.5f, .5f));
  ImGui::Begin("loading", nullptr, ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_AlwaysAutoResize);
  ImGui::TextUnformatted("Loading the race");
  ImGui::End();
}

// Shows the error until it is confirmed, which clears it.
static void DrawError(std::string& error) {
  // Reopens the popup in each frame until OK clears the text; closing it alone would not be
  // enough.
  if (!error.empty()) ImGui::OpenPopup("Error");
  if (!ImGui::BeginPopupModal("Error", nullptr, ImGuiWindowFlags_AlwaysAutoResize)) return;
  ImGui::PushTextWrapPos(ImGui::GetFontSize() * 36);
  ImGui::TextUnformatted(error.c_str());
  ImGui::PopTextWrapPos();
  if (ImGui::Button("OK")) {
    error.clear();
    ImGui::CloseCurrentPopup();
  }
  ImGui::EndPopup();
}

void EngineTestUI::Draw() {
  if (!profile || mode == Mode::Game) return;
  if (mode == Mode::Loading) return DrawLoading();
  const ImVec2 size = ImGui::GetIO().DisplaySize;
  ImGui::SetNextWindowPos(ImVec2(size.x * .02f, size.y * .02f), ImGuiCond_Appearing);
  ImGui::SetNextWindowSize(ImVec2(std::min(size.x * .96f, ImGui::GetFontSize() * 42), size.y * .96f), ImGuiCond_Appearing);
  // ImGui takes the window's ID from "###tester" alone, so its position and size don't depend on
  // the profile's name.
  ImGui::Begin(("Track Tester (" + name + ")###tester").c_str(), nullptr, ImGuiWindowFlags_NoCollapse);
  current->Draw();
  DrawError(error);
  ImGui::End();
}

}  // namespace KovraEngine
