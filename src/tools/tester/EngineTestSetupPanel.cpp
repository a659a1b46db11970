/*
 * Draws the setup page with ImGui, which rebuilds the widgets in each frame: fields write straight
 * to the profile, so an edit needs no step that applies it. Draw puts the sections and data sheets
 * into a scrolling area above the footer, and Section wraps the fields of one module. Longer
 * choices are buttons that open another page through ui; for a list element, that page is first
 * told the index to fill. The saved profile is JSON text under one key of the settings, which Save
 * replaces and Load merges into the current profile.
 */
#include "tools/tester/EngineTestSetupPanel.h"
#include <imgui/imgui.h>
#include "engine/core/Log.h"
#include "engine/storage/Settings.h"
#include "game/data/Document.h"
#include "game/data/cars/DCar.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/race/session/GameEngine.h"
#include "tools/Fields.h"
#include "tools/tester/EngineTestPickPanels.h"
#include "tools/tester/EngineTestUI.h"

namespace KovraEngine {

using TestProfile = EngineTestProfile;

// ---- saving

std::string EngineTestSetupPanel::CurrentSave() { return engine::Settings::GetText(SAVE_ID); }
void EngineTestSetupPanel::Save(const TestProfile& profile) {
  engine::Settings::SetText(SAVE_ID, engine::WriteJson(profile.ToValue()));
  engine::Settings::Save();
}
void EngineTestSetupPanel::Load(TestProfile& profile) {
  const std::string text = CurrentSave();
  if (text.empty()) return;
  try {
    // ReadJson finishes before Read starts, so text that can't be parsed throws before the profile
    // is touched. Unknown or invalid fields are only logged; the others are still taken over.
    for (const std::string& field : profile.Read(engine::ReadJson(text)))
      engine::LogWarning("The saved profile has an unknown or invalid field: " + field);
  } catch (const std::invalid_argument& fault) {
    engine::LogError(std::string("The saved profile can't be read: ") + fault.what());
  }
}

// ---- kinds of fields

// A button for a value that is selected on its own page.
static bool PickField(const char* label, const std::string& value, const char* placeholder = "None") {
  // The button's text is the value, so two empty fields would both be "None" and share an ImGui
  // ID. The label as scope keeps them apart.
  ImGui::PushID(label);
  const bool isClicked = ImGui::Button(value.empty() ? placeholder : value.c_str(), ImVec2(ImGui::CalcItemWidth(), 0));
  ImGui::SameLine(0, ImGui::GetStyle().ItemInnerSpacing.x);
  ImGui::TextUnformatted(label);
  ImGui::PopID();
  return isClicked;
}

// Draws a list with its size. drawElement: called for each element with its index, label and value
template <class T, class F> static void ListField(const char* label, std::vector<T>& list, const T& newElement, F drawElement) {
  constexpr int maxSize = 100;
  if (!ImGui::TreeNode(label)) return;
  int size = int(list.size());
  // InputInt edits a copy, which is clamped before the list changes: 500 gives 100 elements and -3
  // gives none. Growing appends copies of newElement; shrinking drops elements from the end.
  if (ImGui::InputInt("Size", &size)) list.resize(size_t(std::clamp(size, 0, maxSize)), newElement);
  for (size_t i = 0; i < list.size(); ++i) {
    ImGui::PushID(int(i));
    // The label is a temporary string that ends with this statement, so drawElement must not keep
    // the pointer.
    drawElement(i, ("Element " + std::to_string(i)).c_str(), list[i]);
    ImGui::PopID();
  }
  ImGui::TreePop();
}

static void NodesField(const char* label, std::vector<NODE_ID>& nodes) {
  ListField(label, nodes, NODE_ID::A, [](size_t, const char* elementLabel, NODE_ID& node) { EnumField(elementLabel, node); });
}

// ---- sections. hasRaceId: one of the game's races is selected; this disables the fields that only generated races use.

// Draws the section of a module. Its fields are disabled while the module is.
template <class F> static void Section(const char* title, TestModule& module, F drawFields) {
  // The title as scope separates equal labels of different modules, such as "Count" in Level and
  // in Rivals, and the "##enabled" checkboxes, whose label is hidden.
  ImGui::PushID(title);
  const bool isToggled = ImGui::Checkbox("##enabled", &module.enabled);
  ImGui::SameLine();
  // Enabling a module also unfolds its section; disabling leaves it as it is. The call affects the
  // next item, so it must come before the header.
  if (isToggled && module.enabled) ImGui::SetNextItemOpen(true);
  if (ImGui::CollapsingHeader(title, ImGuiTreeNodeFlags_DefaultOpen)) {
    // The checkbox is outside this block; otherwise a disabled module could not be enabled again.
    ImGui::BeginDisabled(!module.enabled);
    ImGui::Indent();
    ImGui::PushItemWidth(ImGui::GetContentRegionAvail().x * .55f);  // the labels are beside the fields
    drawFields();
    ImGui::PopItemWidth();
    ImGui::Unindent();
    ImGui::EndDisabled();
  }
  ImGui::PopID();
}

void EngineTestSetupPanel::PickTrackPiece(std::optional<size_t> pieceIndex) {
  // Set for every pick, also to nullopt, so that the index of an earlier pick can't redirect this
  // one.
  ui.GetPanel<EngineTestTrackPanel>().pieceIndex = pieceIndex;
  ui.SetPanel<EngineTestTrackPanel>();
}

// Shows only the fields that the current choices use. Those that are hidden keep their values, so
// switching the mode back and forth loses nothing.
void EngineTestSetupPanel::DrawRoad(TestProfile::Level& level) {
  EnumField("Mode", level.mode);
  if (level.mode == TestProfile::LevelMode::TrackPiece) {
    if (PickField("Track Piece", level.trackPieceTemplate)) PickTrackPiece(/*pieceIndex=*/std::nullopt);
    IntField("Count", level.trackPieceCount, /*minimum=*/1);
    return;
  }
  if (PickField("Level", level.levelTemplate)) ui.SetPanel<EngineTestLevelPanel>();
  if (!level.levelTemplate.empty()) return;

  // Without a level, the road is made of pieces.
  EnumField("Road", level.road);
  if (level.road != TestProfile::Road::InTurn && level.road != TestProfile::Road::Drawn) return;
  const auto drawPiece = [&](size_t i, const char* label, const std::string& piece) {
    if (PickField(label, piece)) PickTrackPiece(i);
  };
  ListField("Pieces", level.pieces, std::string(TestProfile::DEFAULT_TRACK_PIECE), drawPiece);
}

static void WeatherField(std::string& weather) {
  std::vector<std::string> weathers{""};  // "": that of the location
  // The range check leaves out MAX itself and negative entries, which are not weathers. The
  // profile stores the name, not the number.
  for (const engine::EnumName& name : engine::EnumNames<COLORGRADE_ENVIRONMENT>::All())
    if (name.value >= 0 && name.value < int(COLORGRADE_ENVIRONMENT::MAX)) weathers.emplace_back(name.name);
  NameField("Weather", weather, weathers);
}

static void DrawGoals(TestProfile::Level& level) {
  EnumField("Race Mode", level.raceMode);
  // Each mode shows just its own goal; modes without a case here have no field for one.
  switch (level.raceMode) {
    case DRace::eRaceMode::Collection: IntField("Required Items", level.requiredItems, /*minimum=*/0); break;
    case DRace::eRaceMode::Airtime: IntField("Required Air Time", level.requiredAirTime, /*minimum=*/0); break;
    case DRace::eRaceMode::Destruction: IntField("Destruction Target", level.destructionTarget, /*minimum=*/0); break;
    case DRace::eRaceMode::Endless:
      EnumField("Endless Mode", level.endlessMode);
      if (level.endlessMode == TestProfile::EndlessMode::Takedown)
        TextField("Takedown Override", level.takedownOverride, "path of a template");
      break;
    default: break;
  }
}

void EngineTestSetupPanel::DrawLevel(TestProfile::Level& level, bool hasRaceId) {
  // Disabled blocks nest in ImGui: with hasRaceId false, the fields still stay disabled if Section
  // has disabled the module.
  ImGui::BeginDisabled(hasRaceId);
  DrawRoad(level);
  WeatherField(level.colorGradeOverride);
  DrawGoals(level);
  NodesField("Spawn IDs", level.spawnIds);
  NodesField("Story IDs", level.storyIds);
  NodesField("End IDs", level.endIds);
  ImGui::EndDisabled();
}

void EngineTestSetupPanel::DrawPlayer(TestProfile::Player& player) {
  if (PickField("Vehicle", player.vehicle, "Random")) ui.SetPanel<EngineTestCarPanel>();
  // The vehicle may have its category before the id, such as "Muscle/gtx".
  const Row<DUpgradeData> upgrades = DCar::TryGetCarUpgradeData(DCar::PopupIdToCarId(player.vehicle));
  const int maxLevel = upgrades ? upgrades->maxUpgradeLevel : TestProfile::DEFAULT_MAX_UPGRADE;
  // The slider clamps only when it is edited, so a level from another car has to be lowered here:
  // after a change from level 8 to a car with at most 5, it becomes 5. Cars without upgrade data
  // use DEFAULT_MAX_UPGRADE.
  player.upgradeLevel = std::clamp(player.upgradeLevel, 0, maxLevel);
  ImGui::SliderInt("Upgrade Level", &player.upgradeLevel, 0, maxLevel, "%d", ImGuiSliderFlags_AlwaysClamp);
  ImGui::Checkbox("Use AI", &player.useAI);
}

void EngineTestSetupPanel::DrawGameplay(TestProfile::Gameplay& gameplay, bool hasRaceId) {
  IntField("Track Seed", gameplay.trackSeed, /*minimum=*/-1);
  // IsItemHovered refers to the last item drawn, so this must directly follow the seed's field.
  if (ImGui::IsItemHovered()) ImGui::SetTooltip("The same seed gives the same road and rivals; -1: no seed");
  ImGui::Checkbox("Skip Intro", &gameplay.skipIntro);

  ImGui::BeginDisabled(hasRaceId);
  if (!gameplay.skipIntro) TextField("Intro Override", gameplay.introOverride, TestProfile::DEFAULT_INTRO);
  FloatField("Time Limit", gameplay.timeLimit);
  // The offset may be negative: -5 makes each checkpoint give 5 s less than usual. The lowest
  // float is -max(), as min() is the smallest positive normal number.
  constexpr float noMinimum = -std::numeric_limits<float>::max();
  FloatField("Checkpoint Time Offset", gameplay.checkpointTimeOffset, noMinimum);
  ImGui::EndDisabled();

  ImGui::Checkbox("Hollywood Enabled", &gameplay.hollywoodEnabled);
  ImGui::Checkbox("Auto Restart", &gameplay.autoRestart);
  ImGui::Checkbox("Auto Extend", &gameplay.autoExtend);
}

void EngineTestSetupPanel::DrawRivals(TestProfile::Rivals& rivals, bool hasRaceId) {
  const auto drawType = [&](size_t i, const char* label, const std::string& type) {
    if (!PickField(label, type, "Random")) return;
    // The page needs the index of the element that it fills, so it is set before the page opens.
    // An empty type is shown as "Random".
    ui.GetPanel<EngineTestRivalPanel>().rivalIndex = i;
    ui.SetPanel<EngineTestRivalPanel>();
  };
  ImGui::BeginDisabled(hasRaceId);
  EnumField("Type", rivals.type);
  if (rivals.type == TestProfile::RivalType::CustomRandom) ListField("Custom Types", rivals.customTypes, std::string(), drawType);
  IntField("Count", rivals.count, /*minimum=*/0);
  IntField("Relative PI", rivals.relativePI, /*minimum=*/0);
  ImGui::EndDisabled();
}

static void DrawCivilians(TestProfile::Civilians& civilians, bool hasRaceId) {
  ImGui::BeginDisabled(hasRaceId);
  IntField("Max Traffic", civilians.maxTraffic, /*minimum=*/0);
  IntField("Spawn Frequency", civilians.spawnFrequency, /*minimum=*/0);
  ImGui::EndDisabled();
}

// Takes no hasRaceId, because these values also apply to the game's own races.
static void DrawCars(TestProfile::Cars& cars) {
  FloatField("Speed Override", cars.speedOverride);
  FloatField("Accel Override", cars.accelOverride);
  FloatField("Handling Override", cars.handlingOverride);
  FloatField("Boost Override", cars.boostOverride);
  FloatField("Armor Override", cars.armorOverride);
  FloatField("Hitting Power Override", cars.hittingPowerOverride);
}

static void DrawDifficulty(TestProfile::Difficulty& difficulty, bool hasRaceId) {
  IntField("Difficulty Override", difficulty.difficultyOverride, /*minimum=*/-1);
  if (ImGui::IsItemHovered()) ImGui::SetTooltip("Strength of the rivals, from 0 (easy) to 3 (elite); -1 uses the race's own");
  ImGui::SliderFloat("Mission Override", &difficulty.missionDifficultyOverride, 0, 1, "%.2f", ImGuiSliderFlags_AlwaysClamp);
  // Only this field is limited to generated races; the two above also work with one of the game's
  // races.
  ImGui::BeginDisabled(hasRaceId);
  IntField("Procedural Override", difficulty.proceduralDifficulty, /*minimum=*/0);
  ImGui::EndDisabled();
}

void EngineTestSetupPanel::DrawSections() {
  TestProfile& profile = Profile();
  // HasValue is false if the Race module is disabled, even with an id in it, so switching that
  // module off makes the fields for generated races editable again while the id is kept.
  const bool hasRaceId = EngineTestProfileExtensions::HasValue(profile.race, &TestProfile::Race::raceId);
  Section("Race", profile.race, [&] {
    if (PickField("Race Id", profile.race.raceId)) ui.SetPanel<EngineTestRacePanel>();
  });
  Section("Level", profile.level, [&] { DrawLevel(profile.level, hasRaceId); });
  Section("Player", profile.player, [&] { DrawPlayer(profile.player); });
  Section("Gameplay", profile.gameplay, [&] { DrawGameplay(profile.gameplay, hasRaceId); });
  Section("Rivals", profile.rivals, [&] { DrawRivals(profile.rivals, hasRaceId); });
  Section("Civilians", profile.civilians, [&] { DrawCivilians(profile.civilians, hasRaceId); });
  Section("Cars", profile.cars, [&] { DrawCars(profile.cars); });
  Section("Difficulty", profile.difficulty, [&] { DrawDifficulty(profile.difficulty, hasRaceId); });
  Section("Controls", profile.controls,
      [&] { ImGui::SliderFloat("Sensitivity", &profile.controls.sensitivity, 0, 1, "%.2f", ImGuiSliderFlags_AlwaysClamp); });
  Section("Diagnostics", profile.diagnostics, [&] {
    ImGui::Checkbox("Race Rival Debug", &profile.diagnostics.displayRaceRivalDebug);
    ImGui::Checkbox("Display FPS", &profile.diagnostics.displayFPS);
  });
}

// Replaces data sheets by those of an online spreadsheet, so that changes take effect without a new build.
void EngineTestSetupPanel::DrawSheets() {
  if (!ImGui::CollapsingHeader("Data sheets")) return;
  NameField("Document", document, Document::Names());
  ImGui::SameLine();
  // Find is reached only with a chosen name, since a disabled button can't be clicked.
  ImGui::BeginDisabled(document.empty());
  if (ImGui::Button("Download again")) {
    Document& sheets = Document::Find(document);
    // The callback holds the document itself and not the panel's field, which may name another
    // document by the time it runs.
    sheets.Reload({&sheets, [&sheets] { engine::LogInfo("All sheets of " + std::string(sheets.name) + " are reloaded"); }});
  }
  ImGui::EndDisabled();
}

// ---- the page

// Asks for confirmation if data would be lost; returns true once the user agrees. Called in each frame; draws nothing until
// ImGui::OpenPopup(title) is called.
static bool DrawConfirmation(const char* title, const char* message) {
  // EndPopup may only be called if BeginPopupModal returned true, hence the early return while the
  // popup is closed.
  if (!ImGui::BeginPopupModal(title, nullptr, ImGuiWindowFlags_AlwaysAutoResize)) return false;
  ImGui::TextUnformatted(message);
  // Both results are stored before they are tested. With the calls inside the ||, Cancel would not
  // be drawn in the frame in which OK is clicked.
  const bool isConfirmed = ImGui::Button("OK");
  ImGui::SameLine();
  const bool isCancelled = ImGui::Button("Cancel");
  if (isConfirmed || isCancelled) ImGui::CloseCurrentPopup();
  ImGui::EndPopup();
  return isConfirmed;
}

// Shared by Draw, which reserves the space, and DrawFooter, which fills it, so that the two agree.
static float FooterHeight() { return ImGui::GetFontSize() * 2; }

void EngineTestSetupPanel::DrawFooter() {
  // Three buttons have two gaps between them: with 616 pixels and a spacing of 8, 600 remain,
  // which is 200 for each.
  const float widthOfButtons = ImGui::GetContentRegionAvail().x - 2 * ImGui::GetStyle().ItemSpacing.x;
  const ImVec2 size(widthOfButtons / 3, FooterHeight());
  const bool hasSave = !CurrentSave().empty();
  if (ImGui::Button("Play", size)) ui.PlayGame();
  ImGui::SameLine();
  if (ImGui::Button("Save", size)) {
    // Only overwriting an existing save needs consent; the first one is written at once. Load does
    // nothing without a save.
    if (hasSave) ImGui::OpenPopup("Save Profile?");
    else Save(Profile());
  }
  ImGui::SameLine();
  if (ImGui::Button("Load", size) && hasSave) ImGui::OpenPopup("Load Profile?");

  // Called in every frame and not inside the button's branch, because a button is true only in the
  // frame of its click while the popup stays open for longer. It must also have the same ID scope
  // as OpenPopup.
  if (DrawConfirmation("Save Profile?", "This will replace the current saved Profile")) Save(Profile());
  if (DrawConfirmation("Load Profile?", "This will replace the current loaded Profile")) Load(Profile());
}

void EngineTestSetupPanel::Draw() {
  DrawHeader("Setup");
  const float spaceBelow = FooterHeight() + 2 * ImGui::GetStyle().ItemSpacing.y;
  // Only this child scrolls, so the buttons stay visible. EndChild is needed whatever BeginChild
  // returns, unlike with popups.
  ImGui::BeginChild("sections", ImVec2(0, -spaceBelow));  // a negative height: the rest of the window, less this space
  DrawSections();
  DrawSheets();
  ImGui::EndChild();
  DrawFooter();
}

}  // namespace KovraEngine
