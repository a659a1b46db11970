// The pieces of which roads consist, and the marks on them for drivers and traffic.
#include "content/tracks/PieceModel.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackManager.h"
#include "game/race/traffic/CivilianRoadBlock.h"
#include "tests/race/track/LoadedLevel.h"

using namespace engine;
using KovraEngine::CivilianRoadBlock, KovraEngine::TrackManager, KovraEngine::TrackPiece;

TEST(TrackPieces, PathsContainTheFolderOfTheArea) {
  const struct {
    std::string piece;
    std::string path;
  } cases[] = {
      {"trackPiece_transition_LA_RVR_DTN", "Development/Trackpieces/LA Transitions/trackPiece_transition_LA_RVR_DTN"},
      {"trackPiece_LA_RFW_a", "Development/Trackpieces/LA Freeway/trackPiece_LA_RFW_a"},
      {"trackPiece_SI_TUN_a", "Development/Trackpieces/SI Tundra/trackPiece_SI_TUN_a"},
      {"X_y", "Development/Trackpieces/X TestLab/X_y"},
      {"other", "Development/other"},
  };
  for (const auto& [piece, path] : cases) EXPECT_EQ(TrackManager::getFullPath(piece), path);
}

template <class Condition> static long CountNodes(const std::string& piece, Condition condition) {
  return std::ranges::count_if(LoadPiece(piece)->All<AISteeringNode>(Scope::Descendants, Inactive::Include), condition);
}

TEST(TrackPieces, SomeForksHaveAShortcut) {
  long shortcuts = 0, forks = 0;
  for (const char* area : {"LA_RVR", "LA_DTN", "LA_FWY", "SI_MTN"})
    for (const char* variant : {"_fork_A", "_fork_B", "_fork_C"}) {
      const std::string name = std::string("trackPiece_") + area + variant;
      shortcuts += CountNodes(name, [](const auto& node) { return node->isAShortcut; });  // marks a shortcut's first node
      ++forks;
    }
  EXPECT_GT(shortcuts, 0);
  EXPECT_LT(shortcuts, forks);  // at the other forks, no branch is shorter
}

// The driver's right is the node's left: see NodeWidth.
TEST(TrackPieces, MeasureTheirWidthAcrossTheRoadInBends) {
  for (const auto& node : LoadPiece("trackPiece_LA_DTN_bendLeft_A")->All<AISteeringNode>(Scope::Descendants, Inactive::Include)) {
    const Transform& transform = *node->object->Transform();
    EXPECT_GT(Dot(transform.TransformDirection(node->width.leftDirection), transform.Right()), .99f) << PositionOf(*node).z;
  }
}

TEST(TrackPieces, RivalsBoostOnStraights) {
  const auto isForBoost = [](const auto& node) { return node->recommendAIBoost; };
  EXPECT_GT(CountNodes("trackPiece_LA_DTN_straight_A", isForBoost), 0);
  EXPECT_EQ(CountNodes("trackPiece_LA_DTN_chicane_A", isForBoost), 0);
}

// The range of z in m in which a piece has event nodes of one type.
struct NodeRange {
  float first = Infinity;
  float last = -Infinity;
};
static NodeRange RangeOfNodes(const std::string& piece, NODE_TYPE type) {
  NodeRange range;
  for (const auto& node : LoadPiece(piece)->All<GenericEventNode>(Scope::Descendants, Inactive::Include)) {
    if (node->nodeType != type) continue;
    range.first = std::min(range.first, PositionOf(*node).z);
    range.last = std::max(range.last, PositionOf(*node).z);
  }
  return range;
}

TEST(TrackPieces, CarsPassAllTunnelEntrancesBeforeTheFirstExit) {
  const std::string tunnel = "trackPiece_LA_DTN_tunnel_A";
  EXPECT_LT(RangeOfNodes(tunnel, NODE_TYPE::tunnelEntrance).last, RangeOfNodes(tunnel, NODE_TYPE::tunnelExit).first);
}

TEST(TrackPieces, TakedownTargetsStartFarAheadOfThePlayer) {
  const std::string start = content::StartPieceOf(content::Area::Downtown);
  constexpr float minDistance = 75;  // m
  const float lastPlayer = RangeOfNodes(start, NODE_TYPE::spawnPoint).last;
  EXPECT_GT(RangeOfNodes(start, NODE_TYPE::takedownSpawnPoint).first, lastPlayer + minDistance);
}

TEST(TrackPieces, RoadBlocksLetOncomingTrafficPass) {
  const auto blocks = LoadPiece("trackPiece_LA_DTN_straight_A")->All<CivilianRoadBlock>(Scope::Descendants, Inactive::Include);
  ASSERT_EQ(blocks.size(), 1u);
  ASSERT_FALSE(blocks[0]->affectedNodes.empty());
  for (const auto& node : blocks[0]->affectedNodes) EXPECT_FALSE(node->IsOncoming);
}

TEST(TrackPieces, WindingPiecesHaveALongerParTime) {
  const auto slowness = [](const std::string& name) {
    const Ref<TrackPiece> piece = LoadPiece("trackPiece_LA_FWY_" + name)->Copy()->Get<TrackPiece>();
    return piece->ParTimeBadCar() / piece->GetFullLength();
  };
  constexpr float minRatio = 1.05f;
  EXPECT_GT(slowness("S_A"), slowness("straight_A") * minRatio);
}

TEST(TrackPieces, OnlyIceRoadsAreSlippery) {
  using KovraEngine::GroundSurfaceSampler;
  const auto isSlippery = [](const std::string& piece) {
    const auto road = LoadPiece(piece)->Get<GroundSurfaceSampler>(Scope::Descendants, Inactive::Include);
    return road && road->SurfaceType == KovraEngine::GroundSurfaceSamplerType::SNOW;
  };
  EXPECT_TRUE(isSlippery("trackPiece_SI_ICE_bendLeft_A"));
  EXPECT_FALSE(isSlippery("trackPiece_LA_DTN_bendLeft_A"));
}

// Track designers use such a material to see the shapes without their textures.
TEST(TrackPieces, AllPartsCanBeShownInOneMaterial) {
  LoadedLevel level("track_LA_RVR_QRY_redRiver");
  const Owned<Material> clay = Material::Create("Surface");
  level.race->autoOverrideAllEnviro = true;
  level.race->overrideMaterial = clay.get();
  const auto parts =
      level.Track().AddTrackPiece("trackPiece_LA_RVR_straight_A")->object->All<MeshRenderer>(Scope::Descendants, Inactive::Include);
  EXPECT_FALSE(parts.empty());
  for (const Ref<MeshRenderer>& part : parts) EXPECT_EQ(part->SharedMaterial(), clay.get()) << part->object->name;
}
