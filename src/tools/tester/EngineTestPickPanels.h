#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>
#include "engine/render/Texture.h"
#include "game/data/cars/DCar.h"
#include "tools/tester/DRaceUtil.h"
#include "tools/tester/EngineTestListPanel.h"

class DLevel;
class DOpponent;

namespace KovraEngine {

// The pages on which a car, race, level, track piece or rival is selected. They differ in their elements, and in the field of the
// profile that they set.

class EngineTestCarPanel : public EngineTestListPanel<Row<DCar>> {
 public:
  using EngineTestListPanel::EngineTestListPanel;
  void Draw() override {
    canCaptureImage = true;
    EngineTestListPanel::Draw();
  }

 protected:
  std::string Title() const override { return "Player Car"; }
  const char* NoneText() const override { return "Random"; }
  void Fill() override;
  std::string& GetCurrent() override { return Profile().player.vehicle; }
  std::string GetElementId(const Row<DCar>& car) const override;
  bool Matches(const Row<DCar>& car, const std::string& text) const override;
  float GetElementHeight(const Row<DCar>& car) const override {
    return HasImage(*car) ? ImGui::GetFontSize() * 4 : ImGui::GetTextLineHeight();
  }
  void DrawElement(const Row<DCar>& car) override;

 private:
  static bool HasImage(const DCar& car);
  void DrawImage(const DCar& car, float height);  // leaves the space empty while there is no image

  std::map<std::string, engine::Owned<engine::Texture>> images;  // by car id; null if the car can't be captured
  bool canCaptureImage = false;  // false once an image has been captured in this frame, since that takes time
};

struct TestableRace {
  Row<DRace> race;
  std::vector<Row<DMission>> missions;  // missions that use the race
};
class EngineTestRacePanel : public EngineTestListPanel<TestableRace> {
 public:
  using EngineTestListPanel::EngineTestListPanel;

 protected:
  std::string Title() const override { return "Race"; }
  void Fill() override;
  std::string& GetCurrent() override { return Profile().race.raceId; }
  std::string GetElementId(const TestableRace& element) const override { return element.race->id; }
  bool Matches(const TestableRace& element, const std::string& text) const override {
    return DRaceUtil::SearchContains(element.race, element.missions, text);
  }
  float GetElementHeight(const TestableRace& element) const override {
    return ImGui::GetTextLineHeightWithSpacing() * float(element.missions.size() + 1);
  }
  void DrawElement(const TestableRace& element) override;
};

class EngineTestLevelPanel : public EngineTestListPanel<Row<DLevel>> {
 public:
  using EngineTestListPanel::EngineTestListPanel;

 protected:
  std::string Title() const override { return "Level"; }
  void Fill() override;
  std::string& GetCurrent() override { return Profile().level.levelTemplate; }
  std::string GetElementId(const Row<DLevel>& level) const override;
};

class EngineTestTrackPanel : public EngineTestListPanel<std::string> {
 public:
  using EngineTestListPanel::EngineTestListPanel;
  // Index of the piece to select, for a road of several pieces; empty: the single piece that is repeated. Set before the page is
  // shown.
  std::optional<size_t> pieceIndex;

 protected:
  std::string Title() const override { return "Track Piece"; }
  void Fill() override;
  std::string& GetCurrent() override;
  std::string GetElementId(const std::string& piece) const override { return piece; }
};

class EngineTestRivalPanel : public EngineTestListPanel<Row<DOpponent>> {
 public:
  using EngineTestListPanel::EngineTestListPanel;
  size_t rivalIndex = 0;  // index of the rival to select, among the profile's custom rivals; set before the page is shown

 protected:
  std::string Title() const override { return "Custom Rival (" + std::to_string(rivalIndex) + ")"; }
  const char* NoneText() const override { return "Random"; }
  void Fill() override;
  std::string& GetCurrent() override { return Profile().rivals.customTypes.at(rivalIndex); }
  std::string GetElementId(const Row<DOpponent>& rival) const override;
  // Unlike in the other lists, the search distinguishes upper and lower case. There is only one tab, so a * has no special meaning.
  const char* SearchHint() const override { return "Search (case-sensitive)"; }
  SearchUtil::Results<Row<DOpponent>> GetFilteredElements(const std::string& text, size_t tab) override;
};

}  // namespace KovraEngine
