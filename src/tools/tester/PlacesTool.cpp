/*
 * Draws an upright line, a direction line and a label at the level's event nodes whose letters are
 * selected. Draw edits the switch and the three letters, and DrawAlways reads them: it passes each
 * node to Shows and hands those accepted to Mark.
 */
#include "game/race/session/GameEngine.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "tools/Fields.h"
#include "tools/Guides.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

// Shows the level's event nodes over the race, by the letters with which races refer to them.
class PlacesTool : public RaceTool {
 public:
  const char* Title() const override { return "Places of the level"; }
  void Draw() override {
    ImGui::Checkbox("Show", &isOn);
    EnumField("Starts", startID);
    EnumField("Story", storyID);
    EnumField("Ends", endID);
  }
  void DrawAlways() override {
    if (!isOn || !GameEngine::Instance()->Level()) return;
    const Guides guides;
    for (auto& node : GameEngine::Instance()->Level()->object->All<GenericEventNode>(engine::Reach::Below, true))
      if (Shows(*node)) Mark(guides, *node);
  }

 private:
  // NONE lifts the filter for the two start types only. The others need an exact match, so storyID
  // B shows just the story nodes with the letter B.
  bool Shows(const GenericEventNode& node) const {
    switch (node.nodeType) {
      case NODE_TYPE::spawnPoint:
      case NODE_TYPE::takedownSpawnPoint: return startID == NODE_ID::NONE || node.nodeID == startID;
      case NODE_TYPE::endpoint: return node.nodeID == endID;
      default: return node.nodeID == storyID;
    }
  }
  static void Mark(const Guides& guides, const GenericEventNode& node) {
    const engine::Vector3 foot = node.object->Transform()->Position(), head = foot + engine::Vector3(0, 3, 0);
    // The comparison depends on the order of NODE_TYPE: the types up to takedownSpawnPoint must be
    // the start types, or the colours no longer agree with the groups in Shows. The endpoint is
    // tested first, so its place in the order doesn't matter.
    const ImU32 colour = node.nodeType == NODE_TYPE::endpoint ? Guides::red
        : node.nodeType <= NODE_TYPE::takedownSpawnPoint      ? Guides::green
                                                              : Guides::yellow;
    guides.Line(foot, head, colour, 2);
    guides.Line(foot, foot + node.object->Transform()->Forward() * 3.f, colour, 2);
    guides.Word(head,
        std::string(engine::EnumNames<NODE_TYPE>::Of(node.nodeType)) + " " +
            std::string(engine::EnumNames<NODE_ID>::Of(node.nodeID)),
        colour);
  }
  bool isOn = false;
  NODE_ID startID = NODE_ID::NONE, storyID = NODE_ID::A, endID = NODE_ID::A;
};
const RaceTool::Kind kind{[] { return RaceTool::Made(new PlacesTool); }};

}  // namespace
}  // namespace KovraEngine
