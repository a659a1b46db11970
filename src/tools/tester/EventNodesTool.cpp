#include "game/race/session/GameEngine.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "tools/DebugDraw.h"
#include "tools/Fields.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

// Shows the level's event nodes over the race, as marks with the letters by which races refer to them. NONE shows all of a kind.
class EventNodesTool : public RaceTool {
 public:
  const char* Title() const override { return "Race markers"; }
  void Draw() override {
    ImGui::Checkbox("Show", &isOn);
    EnumField("Starts", startID);
    EnumField("Story", storyID);
    EnumField("Ends", endID);
  }
  void DrawAlways() override {
    if (!isOn || !GameEngine::Instance()->Level()) return;
    const DebugDraw debugDraw;
    for (auto& node :
        GameEngine::Instance()->Level()->object->All<GenericEventNode>(engine::Scope::Descendants, engine::Inactive::Include))
      if (IsShown(*node)) DrawNode(debugDraw, *node);
  }

 private:
  bool IsShown(const GenericEventNode& node) const {
    switch (node.nodeType) {
      case NODE_TYPE::spawnPoint:
      case NODE_TYPE::takedownSpawnPoint: return IsSelected(node, startID);
      case NODE_TYPE::endpoint: return IsSelected(node, endID);
      default: return IsSelected(node, storyID);
    }
  }
  static bool IsSelected(const GenericEventNode& node, NODE_ID selection) {
    return selection == NODE_ID::NONE || node.nodeID == selection;
  }
  static ImU32 ColorOf(NODE_TYPE type) {
    switch (type) {
      case NODE_TYPE::spawnPoint:
      case NODE_TYPE::takedownSpawnPoint: return DebugDraw::green;
      case NODE_TYPE::endpoint: return DebugDraw::red;
      default: return DebugDraw::yellow;
    }
  }
  static void DrawNode(const DebugDraw& debugDraw, const GenericEventNode& node) {
    constexpr float length = 3;  // m
    constexpr float width = 2;   // pixels
    const engine::Vector3 base = node.object->Transform()->Position();
    const engine::Vector3 top = base + engine::Vector3Up * length;
    const ImU32 color = ColorOf(node.nodeType);
    debugDraw.Line(base, top, color, width);
    debugDraw.Line(base, base + node.object->Transform()->Forward() * length, color, width);
    debugDraw.Label(top,
        std::string(engine::EnumNames<NODE_TYPE>::Of(node.nodeType)) + " " +
            std::string(engine::EnumNames<NODE_ID>::Of(node.nodeID)),
        color);
  }
  bool isOn = false;
  NODE_ID startID = NODE_ID::NONE;
  NODE_ID storyID = NODE_ID::A;
  NODE_ID endID = NODE_ID::A;
};
const RaceTool::Registration registration = RaceTool::Register<EventNodesTool>();

}  // namespace
}  // namespace KovraEngine
