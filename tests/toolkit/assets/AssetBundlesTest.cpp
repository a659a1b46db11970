#include "engine/net/Ciphers.h"
#include "engine/render/Texture.h"
#include "engine/storage/Files.h"
#include "engine/storage/Tar.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
#include "toolkit/assets/AssetBundles.h"

using namespace engine;
using Manager = AssetBundleManager;

namespace {

// A file server with one bundle: a picture and a template.
struct Bundles : testing::Test {
  std::string archive;
  std::string hash;
  std::string address;
  int downloads = 0;
  HttpServer server;
  world::CapturedLog logged;

  Bundles() {
    const std::vector<uint8_t> picture = Texture::Create(4, 4)->EncodePng();
    archive =
        WriteTar({{"Textures/Sky_Night.png", {picture.begin(), picture.end()}}, {"widgets/Lamp.json", R"({ "rect": "fill" })"}});
    hash = ToHex(Md5(archive));
    // All devices use the folder "Android", see AssetBundles.cpp.
    server.Get("/Android/town", [this](const httplib::Request&, httplib::Response& answer) {
      ++downloads;
      answer.set_content(archive, "application/x-tar");
    });
    server.Start();
    address = server.Address();
    Manager::ClearCache();
  }

  // Loads the version of the bundle with that hash. Returns the error that the callback gets, "" after a success.
  std::string Load(const std::string& version) {
    std::optional<std::string> end;
    Manager::LoadBundle({"town", address, version}, Then([&](const std::string&, bool isLoaded, const std::string& error) {
      EXPECT_EQ(isLoaded, error.empty() || error == "Already loaded");
      end = error;
    }));
    EXPECT_TRUE(world::Await([&] { return bool(end); }));
    return end.value_or("no answer");
  }
};

}  // namespace

TEST_F(Bundles, RejectAnotherVersion) {
  const std::string otherHash(32, 'a');
  EXPECT_NE(Load(otherHash), "");
  EXPECT_EQ(Manager::GetCacheSize(), 0);
}

TEST_F(Bundles, AssetsAreFoundByTheirShortNames) {
  EXPECT_EQ(Load(hash), "");
  EXPECT_EQ(Load(hash), "Already loaded");
  EXPECT_EQ(Manager::GetAssetNamesInBundle("town"), (std::vector<std::string>{"lamp", "sky_night"}));
  const Ref<Texture> sky = Manager::LoadAsset<Texture>("Sky_Night", /*bundle=*/"");
  ASSERT_TRUE(sky);
  ASSERT_EQ(sky, Manager::LoadAsset<Texture>("sky_night", "town"));
  EXPECT_TRUE(Manager::LoadAsset<SceneObject>("lamp", "town"));
  EXPECT_FALSE(Manager::LoadAsset<Texture>("lamp", "town")) << "it is a template";
}

TEST_F(Bundles, AssetsSurviveUntilTheirBundleIsLoadedAgain) {
  EXPECT_EQ(Load(hash), "");
  const Ref<Texture> sky = Manager::LoadAsset<Texture>("sky_night", "town");
  Manager::UnloadBundle("town", /*destroyInstances=*/false);
  EXPECT_TRUE(sky);
  EXPECT_FALSE(Manager::IsBundleLoaded("town"));
  EXPECT_TRUE(Manager::IsAssetInBundle("lamp", "town"));
  EXPECT_EQ(Load(hash), "");
  EXPECT_FALSE(sky) << "the bundle has new assets";
}

TEST_F(Bundles, AreOnlyDownloadedAgainIfTheCacheIsDamaged) {
  EXPECT_EQ(Load(hash), "");
  EXPECT_TRUE(world::Await([&] { return Manager::IsBundleCached({"town", address, hash}); }));
  Manager::UnloadBundle("town", /*destroyInstances=*/true);
  EXPECT_EQ(Load(hash), "");
  EXPECT_EQ(downloads, 1);

  Manager::UnloadBundle("town", /*destroyInstances=*/true);
  for (const std::string& file : Files::List(Files::DataFolder() + "/AssetBundles")) Files::WriteAllText(file, "half of it");
  EXPECT_EQ(Load(hash), "");
  EXPECT_EQ(downloads, 2);
}

TEST_F(Bundles, AnAssetWaitsForItsBundle) {
  int answers = 0;
  const auto request = [&](const char* asset, bool exists) {
    const auto expectAnswer = [&answers, exists](Ref<Texture> picture) {
      ++answers;
      EXPECT_EQ(bool(picture), exists);
    };
    Manager::LoadAssetAsync<Texture>(asset, {"town", address, hash}, Then(expectAnswer));
  };
  request("sky_night", /*exists=*/true);
  request("sky_night", /*exists=*/true);
  request("sky_day", /*exists=*/false);
  EXPECT_TRUE(world::Await([&] { return answers == 3; }));
  EXPECT_EQ(downloads, 1);
}

TEST(Tar, RejectsDamagedArchivesAndPathsOutsideThem) {
  const TarFiles files{{"a/b.txt", std::string(700, 'x')}, {"c", ""}};
  EXPECT_EQ(ReadTar(WriteTar(files)), files);
  std::string damaged = WriteTar(files);
  damaged[130] ^= 1;  // in the size of the first file, so the header's checksum is wrong
  EXPECT_THROW(ReadTar(damaged), std::invalid_argument);
  EXPECT_THROW(ReadTar(WriteTar({{"../c", "x"}})), std::invalid_argument);
  EXPECT_TRUE(ReadTar("").empty());
}
