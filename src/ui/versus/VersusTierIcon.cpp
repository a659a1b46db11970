#include "ui/versus/VersusTierIcon.h"
#include "engine/animation/Sequence.h"
#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "game/data/versus/DVersusLeague.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

REGISTER(VersusTierIcon);

void VersusTierIcon::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(icon);
  FIELD(edgeMask);
  FIELD(qdMask);
  FIELD(lowerMask);
  FIELD(iconEdgeGlow);
  FIELD(iconQdGlow);
  FIELD(iconLowerGlow);
}

void VersusTierIcon::SetFromLeague(Row<DVersusLeague> league) {
  UnloadIcon();
  icon->SetEnabled(bool(league));
  if (!league) return StopIconEdges();
  icon->SetTexture(Assets::LoadTexture(ResourceDirectory::uiTournamentTiers, league->icon));
  const std::string number = std::to_string(league->GetIndexOfLeague() + 1);
  edgeMask->SetSprite("league/edge" + number);
  lowerMask->SetSprite("league/edge" + number);  // also masks the whole edge, but its glow only crosses the lower part
  qdMask->SetSprite("league/sign" + number);
  AnimateIconEdges();
}

void VersusTierIcon::SetOpacity(float alpha) { icon->SetAlpha(alpha); }
void VersusTierIcon::UnloadIcon() { Assets::UnloadResourcesTexture(icon); }

void VersusTierIcon::AtDestruction() {
  StopIconEdges();
  UnloadIcon();
}

// ---- the glows

void VersusTierIcon::StopIconEdges() {
  for (auto& movement : glowMovements) Kill(movement);
  glowMovements.clear();
  for (auto& mask : {edgeMask, qdMask, lowerMask})
    if (mask) mask->object->SetActive(false);
}

// The way of a glow across the badge. Positions are relative to the badge's centre, for a badge of 200 by 200 units; y points up.
struct GlowPath {
  static constexpr float badgeSize = 200;

  Ref<Mask> mask;
  Ref<RectTransform> glow;
  Vector2 from;
  Vector2 to;
  float startTime;  // s
  float duration;   // s
  bool rotates;     // the glow makes a full turn on its way
};

// Moves a glow once in each loop. scale: the badge's size, relative to GlowPath::badgeSize
static Ref<Sequence> MoveInLoops(const GlowPath& path, Vector2 scale) {
  constexpr float loopDuration = 6.5f;  // s
  path.glow->SetAnchoredPosition(path.from * scale);
  const Ref<Sequence> sequence = Sequence::Create();
  sequence->Insert(path.startTime, Tween::AnchorMove(path.glow, path.to * scale, path.duration)->SetEase(Ease::InOutCubic));
  if (path.rotates) {
    const auto rotation = Tween::LocalRotate(path.glow, {0, 0, -360}, path.duration, RotateMode::LocalAxisAdd);
    sequence->Insert(path.startTime, rotation->SetEase(Ease::InOutCubic));
  }
  sequence->AppendInterval(loopDuration - path.startTime - path.duration);
  sequence->SetLoops(-1);
  return sequence;
}

void VersusTierIcon::AnimateIconEdges() {
  StopIconEdges();
  const GlowPath paths[] = {
      {
          .mask = edgeMask,
          .glow = iconEdgeGlow,
          .from = {-363, 0},
          .to = {360, 50},
          .startTime = 0,
          .duration = 4,
          .rotates = true,
      },
      {
          .mask = qdMask,
          .glow = iconQdGlow,
          .from = {-400, 0},
          .to = {350, 0},
          .startTime = .85f,
          .duration = 3,
          .rotates = true,
      },
      {
          .mask = lowerMask,
          .glow = iconLowerGlow,
          .from = {-340, 0},
          .to = {90, -350},
          .startTime = 1.8f,
          .duration = 2.5f,
          .rotates = false,
      },
  };
  const float delay = 2 * Random::Value();  // s; otherwise, neighbouring badges would glow in step
  for (const GlowPath& path : paths) {
    path.mask->object->SetActive(true);
    const Ref<Sequence> movement = MoveInLoops(path, rect.Size() / GlowPath::badgeSize);
    movement->SetDelay(delay);
    glowMovements.push_back(movement);
  }
}
