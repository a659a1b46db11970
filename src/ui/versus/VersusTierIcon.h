#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/data/versus/DVersusLeague.h"

namespace engine {
class Tween;
}

// The badge of a league. Three lights run over it: over its edge, its sign (called qd in names) and its lower edge. Each one is
// visible only within its mask.
class VersusTierIcon : public engine::RectPart {
 public:
  void SetFromLeague(Row<DVersusLeague> league);  // also starts the lights; null: no badge
  void SetOpacity(float alpha);
  engine::Ref<engine::Texture> Picture() const { return icon->GetTexture(); }
  void AnimateIconEdges();  // starts all three lights
  void StopIconEdges();     // stops all three lights
  void UnloadIcon();
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RawImage> icon;
  engine::Ref<engine::Mask> edgeMask;
  engine::Ref<engine::Mask> qdMask;
  engine::Ref<engine::Mask> lowerMask;
  engine::Ref<engine::RectTransform> iconEdgeGlow;
  engine::Ref<engine::RectTransform> iconQdGlow;
  engine::Ref<engine::RectTransform> iconLowerGlow;
  std::vector<engine::Ref<engine::Tween>> glows;
};
