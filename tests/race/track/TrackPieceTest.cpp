// The pieces of which roads consist, and the marks on them for drivers and traffic.
#include "content/tracks/PieceTemplates.h"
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
  for (auto [id, path] : {std::pair("trackPiece_transition_LA_RVR_DTN", "LA Transitions/"), {"trackPiece_LA_RFW_a", "LA Freeway/"},
           {"trackPiece_SI_TUN_a", "SI Tundra/"}, {"X_y", "X TestLab/"}})
    EXPECT_EQ(TrackManager::getFullPath(id), std::string("Development/Trackpieces/") + path + id);
  EXPECT_EQ(TrackManager::getFullPath("other"), "Development/other");
}

static Ref<SceneObject> LoadPiece(const std::string& name) {
  return Resources::Load<SceneObject>("Development/Trackpieces/trackPiece_" + name);
}

template <class Condition> static long CountNodes(const std::string& piece, Condition condition) {
  return std::ranges::count_if(LoadPiece(piece)->All<AISteeringNode>(Scope::Descendants, Inactive::Include), condition);
}

TEST(TrackPieces, SomeForksHaveAShortcut) {
  long shortcuts = 0, forks = 0;
  for (const char* area : {"LA_RVR", "LA_DTN", "LA_FWY", "SI_MTN"})
    for (const char* variant : {"_fork_A", "_fork_B", "_fork_C"}) {
      shortcuts += CountNodes(std::string(area) + variant, [](const auto& node) { return node->isAShortcut; });
      ++forks;
    }
  EXPECT_GT(shortcuts, 0);
  EXPECT_LT(shortcuts, forks);  // at the other forks, no branch is shorter
}

TEST(TrackPieces, RivalsBoostOnStraights) {
  const auto isForBoost = [](const auto& node) { return node->recommendAIBoost; };
  EXPECT_GT(CountNodes("LA_DTN_straight_A", isForBoost), 0);
  EXPECT_EQ(CountNodes("LA_DTN_chicane_A", isForBoost), 0);
}

// Returns the range of z in m in which a piece has event nodes of this type.
static std::pair<float, float> RangeOfNodes(const std::string& piece, NODE_TYPE type) {
  float min = Infinity, max = -Infinity;
  for (const auto& node : LoadPiece(piece)->All<GenericEventNode>(Scope::Descendants, Inactive::Include))
    if (node->nodeType == type) {
      min = std::min(min, PositionOf(*node).z);
      max = std::max(max, PositionOf(*node).z);
    }
  return {min, max};
}

TEST(TrackPieces, TunnelsBeginBeforeTheyEnd) {
  const auto [firstEntrance, lastEntrance] = RangeOfNodes("LA_DTN_tunnel_A", NODE_TYPE::tunnelEntrance);
  const auto [firstExit, lastExit] = RangeOfNodes("LA_DTN_tunnel_A", NODE_TYPE::tunnelExit);
  EXPECT_LT(lastEntrance, firstExit);
}

TEST(TrackPieces, TakedownTargetsStartFarAheadOfThePlayer) {
  const std::string piece = content::StartPieceOf(content::Area::Downtown).substr(std::string_view("trackPiece_").size());
  const auto [firstPlayer, lastPlayer] = RangeOfNodes(piece, NODE_TYPE::spawnPoint);
  const auto [firstTarget, lastTarget] = RangeOfNodes(piece, NODE_TYPE::takedownSpawnPoint);
  EXPECT_GT(firstTarget, lastPlayer + 75);
}

TEST(TrackPieces, RoadBlocksStopNoOncomingTraffic) {
  const auto blocks = LoadPiece("LA_DTN_straight_A")->All<CivilianRoadBlock>(Scope::Descendants, Inactive::Include);
  ASSERT_EQ(blocks.size(), 1u);
  ASSERT_FALSE(blocks[0]->affectedNodes.empty());
  for (const auto& node : blocks[0]->affectedNodes) EXPECT_FALSE(node->IsOncoming);
}

TEST(TrackPieces, WindingPiecesHaveALongerParTime) {
  const auto slowness = [](const std::string& name) {
    const auto piece =
        Resources::Load<TrackPiece>("Development/Trackpieces/trackPiece_LA_FWY_" + name)->object->Copy()->Get<TrackPiece>();
    return piece->ParTimeBadCar() / piece->GetFullLength();
  };
  EXPECT_GT(slowness("S_A"), slowness("straight_A") * 1.05f);
}

TEST(TrackPieces, OnlyIceRoadsAreSlippery) {
  using KovraEngine::GroundSurfaceSampler;
  for (const auto& [piece, isIce] : {std::pair("SI_ICE_bendLeft_A", true), {"LA_DTN_bendLeft_A", false}}) {
    const auto road = Resources::Load<SceneObject>(std::string("Development/Trackpieces/trackPiece_") + piece)
                          ->Get<GroundSurfaceSampler>(Scope::Descendants, Inactive::Include);
    EXPECT_EQ(road && road->SurfaceType == KovraEngine::GroundSurfaceSamplerType::SNOW, isIce) << piece;
  }
}

// For track designers, who want to see the shapes without their textures.
TEST(TrackPieces, AllPartsCanUseOneOverrideMaterial) {
  LoadedLevel level("track_LA_RVR_QRY_redRiver");
  const Owned<Material> clay = Material::Create("Surface");
  level.race->autoOverrideAllEnviro = true;
  level.race->overrideMaterial = clay.get();
  const auto parts =
      level.Track().AddTrackPiece("trackPiece_LA_RVR_straight_A")->object->All<MeshRenderer>(Scope::Descendants, Inactive::Include);
  EXPECT_FALSE(parts.empty());
  for (const Ref<MeshRenderer>& part : parts) EXPECT_EQ(part->SharedMaterial(), clay.get()) << part->object->name;
}
