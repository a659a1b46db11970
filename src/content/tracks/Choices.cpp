#include "content/tracks/Choices.h"
#include "game/race/track/ContextualTrackObject.h"
#include "game/race/track/FilledWhenNear.h"
#include "game/race/track/RandomObjectSelector.h"

using engine::Ref, engine::SceneObject;

namespace content {

Choices::Choices(SceneObject& piece, const char* name) : root(*SceneObject::Create(name, &piece)) {
  root.Add<RandomObjectSelector>()->isDecoration = true;
}

Ref<FilledWhenNear> Choices::Add(const char* name, int notInModes) {
  // Uses a parent and a child: RandomObjectSelector activates or deactivates the parent, and ContextualTrackObject the child.
  const Ref<SceneObject> choice = SceneObject::Create(name, &root), things = SceneObject::Create("things", choice);
  choice->SetActive(false);
  things->Add<KovraEngine::ContextualTrackObject>()->disableInModes = notInModes;
  return things->Add<FilledWhenNear>();
}

}  // namespace content
