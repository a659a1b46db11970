#include "content/tracks/Stories.h"
#include "game/race/track/GenericEventNode.h"

namespace content {

engine::Ref<GenericEventNode> LimitToStory(engine::SceneObject& object, NODE_ID story) {
  const engine::Ref<GenericEventNode> group = object.Add<GenericEventNode>();
  group->nodeType = NODE_TYPE::container;  // only active in races with its story
  group->nodeID = story;
  return group;
}

}  // namespace content
