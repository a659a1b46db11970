/*
 * Checks digests, Base64 and DES in both directions against fixed results, and checks that
 * malformed input throws std::invalid_argument. Text becomes a byte vector through BytesOf where a
 * function works on bytes, and digests and ciphertext are compared as hex text. The DES tests
 * share a fixture with one key, one initialization vector and one plain text.
 */
#include <gtest/gtest.h>
#include "engine/net/Ciphers.h"
using namespace engine;

static Bytes BytesOf(std::string_view text) { return Bytes(text.begin(), text.end()); }

TEST(Ciphers, DigestsMatchKnownValues) {
  EXPECT_EQ(ToHex(Md5("")), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(ToHex(Sha1("abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(ToHex(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
  // Only the first 8 of the 64 bytes are compared, which are 16 hex digits.
  EXPECT_EQ(ToHex(Sha512("abc")).substr(0, 16), "ddaf35a193617aba");
}

// ---- Base64

TEST(Ciphers, Base64IsPaddedToWholeGroups) {
  const struct {
    const char* plain;
    const char* encoded;
  } cases[] = {
      {"", ""},
      {"f", "Zg=="},
      {"fo", "Zm8="},
      {"foo", "Zm9v"},
      {"foobar", "Zm9vYmFy"},
      {"\xFF\xFE\xFD", "//79"},
  };
  // Each pair is checked in both directions. The last one needs the character "/", because FF FE
  // FD splits into the 6-bit values 63, 63, 59 and 61.
  for (const auto& [plain, encoded] : cases) {
    EXPECT_EQ(ToBase64(BytesOf(plain)), encoded);
    EXPECT_EQ(FromBase64(encoded), BytesOf(plain));
  }
}

TEST(Ciphers, Base64MayHaveLineBreaks) { EXPECT_EQ(FromBase64("Zm9v\r\nYmFy"), BytesOf("foobar")); }

TEST(Ciphers, InvalidBase64IsRefused) {
  for (const char* invalid : {"Zg", "Zg=", "Z===", "=Zg=", "Zg==Zg==", "Zm9*", "Zg==="})
    EXPECT_THROW(FromBase64(invalid), std::invalid_argument) << invalid;
}

// ---- DES

// The example in appendix C of the standard FIPS 81.
struct DesTest : testing::Test {
  const Bytes key{0x01, 0x23, 0x45, 0x67, 0x89, 0xab, 0xcd, 0xef};
  const Bytes initVector{0x12, 0x34, 0x56, 0x78, 0x90, 0xab, 0xcd, 0xef};
  // 24 characters, thus exactly three blocks of eight bytes. The expected ciphertext has 24 bytes
  // too, so no padding is added.
  const Bytes plain = BytesOf("Now is the time for all ");
};

TEST_F(DesTest, MatchesTheExampleOfTheStandard) {
  const Bytes encrypted = EncryptDes(plain, key, initVector);
  EXPECT_EQ(ToHex(encrypted), "e5c7cdde872bf27c43e934008c389c0f683788499a7c05f6");
  EXPECT_EQ(DecryptDes(encrypted, key, initVector), plain);
}

TEST_F(DesTest, NeedsWholeBlocksOfEightBytes) {
  // One byte short of a block. It replaces one argument at a time, so each exception has a single
  // cause.
  const Bytes sevenBytes(7);
  EXPECT_THROW(EncryptDes(sevenBytes, key, initVector), std::invalid_argument);
  EXPECT_THROW(EncryptDes(plain, sevenBytes, initVector), std::invalid_argument);
  EXPECT_THROW(EncryptDes(plain, key, sevenBytes), std::invalid_argument);
}
