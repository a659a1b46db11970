#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/data/versus/DVersusLeague.h"

namespace engine {
class Tween;
}

// The badge of a league. Three glows cross it, one after another: over its edge, its sign (called qd in names) and its lower edge.
// Masks limit each glow to its part of the badge.
class VersusTierIcon : public engine::RectPart {
 public:
  void SetFromLeague(Row<DVersusLeague> league);  // also starts the glows; null: no badge
  void SetOpacity(float alpha);                   // of the badge without its glows
  void StopIconEdges();                           // removes the glows until the next SetFromLeague
  void UnloadIcon();                              // frees the badge's texture, for badges that are no longer visible
  engine::Ref<engine::Texture> Picture() const { return icon->GetTexture(); }

  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void AnimateIconEdges();  // starts the glows

  engine::Ref<engine::RawImage> icon;
  engine::Ref<engine::Mask> edgeMask;
  engine::Ref<engine::Mask> qdMask;
  engine::Ref<engine::Mask> lowerMask;
  engine::Ref<engine::RectTransform> iconEdgeGlow;
  engine::Ref<engine::RectTransform> iconQdGlow;
  engine::Ref<engine::RectTransform> iconLowerGlow;
  std::vector<engine::Ref<engine::Tween>> glowMovements;
};
