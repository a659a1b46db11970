#include <gtest/gtest.h>
#include "engine/net/Ciphers.h"

using namespace engine;

static Bytes Of(std::string_view text) { return Bytes(text.begin(), text.end()); }

TEST(Ciphers, DigestsMatchKnownValues) {
  EXPECT_EQ(ToHex(Md5("")), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(ToHex(Sha1("abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(ToHex(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
  EXPECT_EQ(ToHex(Sha512("abc")).substr(0, 16), "ddaf35a193617aba");
}

TEST(Ciphers, Base64SurvivesARoundTrip) {
  const std::pair<const char*, const char*> texts[] = {
      {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foobar", "Zm9vYmFy"}, {"\xFF\xFE\xFD", "//79"}};
  for (auto [plain, coded] : texts) {
    EXPECT_EQ(ToBase64(Of(plain)), coded);
    EXPECT_EQ(FromBase64(coded), Of(plain));
  }
  EXPECT_EQ(FromBase64("Zm9v\r\nYmFy"), Of("foobar"));
  for (const char* bad : {"Zg", "Zg=", "Z===", "=Zg=", "Zg==Zg==", "Zm9*", "Zg==="})
    EXPECT_THROW(FromBase64(bad), std::invalid_argument) << bad;
}

TEST(Ciphers, DesChainsItsBlocks) {  // FIPS 81, appendix C
  const Bytes key{0x01, 0x23, 0x45, 0x67, 0x89, 0xab, 0xcd, 0xef}, iv{0x12, 0x34, 0x56, 0x78, 0x90, 0xab, 0xcd, 0xef};
  const Bytes encrypted = EncryptDes(Of("Now is the time for all "), key, iv);
  EXPECT_EQ(ToHex(encrypted), "e5c7cdde872bf27c43e934008c389c0f683788499a7c05f6");
  EXPECT_EQ(DecryptDes(encrypted, key, iv), Of("Now is the time for all "));
  EXPECT_THROW(EncryptDes(Of("seven b"), key, iv), std::invalid_argument);
  EXPECT_THROW(EncryptDes(Of("eight by"), Of("short"), iv), std::invalid_argument);
}
