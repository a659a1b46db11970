/*
 * Marks the event nodes of the running level with lines and labels. Draw edits the switch and one
 * letter per group; EachFrame reads the same members and does the drawing, so the marks stay when
 * the tool's section is closed. Each node goes through GroupOf, which supplies both its filter and
 * its colour.
 */
#include "game/race/session/GameEngine.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "tools/DebugDraw.h"
#include "tools/Fields.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

// Shows the level's event nodes over the race, as marks with the letters by which races refer to them.
class EventNodesTool : public RaceTool {
 public:
  const char* Title() const override { return "Race markers"; }
  void Draw() override {
    ImGui::Checkbox("Show", &isOn);
    for (Group* group : {&starts, &story, &ends}) EnumField(group->label, group->shownID);
  }
  void EachFrame() override {
    const engine::Ref<LevelController> level = GameEngine::Instance()->Level();
    if (!isOn || !level) return;
    const DebugDraw debugDraw;
    // Inactive nodes are included, so a node that is switched off in the scene is marked too.
    for (auto& node : level->object->All<GenericEventNode>(engine::Scope::Descendants, engine::Inactive::Include)) {
      const Group& group = GroupOf(node->nodeType);
      // With shownID at A, a node with the letter B is skipped; with NONE both are drawn.
      const bool isShown = group.shownID == NODE_ID::NONE || group.shownID == node->nodeID;
      if (isShown) DrawNode(debugDraw, *node, group.color);
    }
  }

 private:
  struct Group {
    const char* label;
    ImU32 color;
    NODE_ID shownID;  // the letter whose nodes are shown; NONE shows all
  };

  const Group& GroupOf(NODE_TYPE type) const {
    switch (type) {
      case NODE_TYPE::spawnPoint:
      case NODE_TYPE::takedownSpawnPoint: return starts;
      case NODE_TYPE::endpoint: return ends;
      // Types without a case of their own count as story, so a new NODE_TYPE appears in yellow and
      // obeys that filter.
      default: return story;
    }
  }

  static void DrawNode(const DebugDraw& debugDraw, const GenericEventNode& node, ImU32 color) {
    constexpr float length = 3;  // m
    constexpr float width = 2;   // pixels
    const engine::Vector3 base = node.object->Transform()->Position();
    const engine::Vector3 top = base + engine::Vector3Up * length;
    debugDraw.Line(base, top, color, width);
    // Runs from the foot along the node's forward axis, so it shows which way the node faces.
    debugDraw.Line(base, base + node.object->Transform()->Forward() * length, color, width);

    const std::string type(engine::EnumNames<NODE_TYPE>::Of(node.nodeType));
    const std::string letter(engine::EnumNames<NODE_ID>::Of(node.nodeID));
    debugDraw.Label(top, type + " " + letter, color);
  }

  bool isOn = false;
  Group starts{.label = "Starts", .color = DebugDraw::green, .shownID = NODE_ID::NONE};
  Group story{.label = "Story", .color = DebugDraw::yellow, .shownID = NODE_ID::A};
  Group ends{.label = "Ends", .color = DebugDraw::red, .shownID = NODE_ID::A};
};
const RaceTool::Registration registration = RaceTool::Register<EventNodesTool>();

}  // namespace
}  // namespace KovraEngine
