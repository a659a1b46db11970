/*
 * Polls the mesh's visibility each frame and sends an event only when it changes; a missing mesh
 * counts as unseen.
 */
#include "game/race/effects/MeshRendererVisibilityCallback.h"
#include "engine/core/Register.h"
#include "engine/render/Renderer.h"

REGISTER(MeshRendererVisibilityCallback);

void MeshRendererVisibilityCallback::AtCreation() { mesh = object->Get<engine::MeshRenderer>(); }

void MeshRendererVisibilityCallback::EachFrame() {
  const bool isSeen = mesh && mesh->IsVisible();
  if (isSeen == IsVisible) return;
  // Stored before the events, so that their receivers already read the new state.
  IsVisible = isSeen;
  if (isSeen) CallbackVisible();
  else CallbackInvisible();
}
