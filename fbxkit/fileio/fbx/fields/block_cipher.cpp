#include "fbxkit/fileio/fbx/fields/block_cipher.h"

#include <bit>

namespace fbxkit {

namespace {

using Byte = std::uint8_t;
using Permutation = std::array<Byte, 256>;

constexpr unsigned RotateNibble(unsigned nibble) {
    return (nibble >> 1 | nibble << 3) & 15;
}

// Both permutations of the cipher are two rounds over four tables of 16 nibbles.
constexpr Permutation MakePermutation(const Byte (&tables)[4][16]) {
    Permutation result{};
    for (unsigned x = 0; x < 256; ++x) {
        unsigned a = x >> 4;
        unsigned b = x & 15;
        for (int round = 0; round < 2; ++round) {
            const unsigned mixed = a ^ b;
            b = tables[round * 2 + 1][(a ^ RotateNibble(b) ^ a << 3) & 15];
            a = tables[round * 2][mixed];
        }
        result[x] = static_cast<Byte>(b << 4 | a);
    }
    return result;
}

constexpr Permutation kPermutations[2] = {
    MakePermutation({{8, 1, 7, 13, 6, 15, 3, 2, 0, 11, 5, 9, 14, 12, 10, 4},
                     {14, 12, 11, 8, 1, 2, 3, 5, 15, 4, 10, 6, 7, 0, 9, 13},
                     {11, 10, 5, 14, 6, 13, 9, 0, 12, 8, 15, 3, 2, 4, 7, 1},
                     {13, 7, 15, 4, 1, 2, 6, 14, 9, 11, 3, 0, 8, 5, 12, 10}}),
    MakePermutation({{2, 8, 11, 13, 15, 7, 6, 14, 3, 1, 9, 4, 0, 10, 12, 5},
                     {1, 14, 2, 11, 4, 12, 3, 7, 6, 13, 10, 5, 15, 9, 0, 8},
                     {4, 12, 7, 5, 1, 6, 9, 10, 0, 14, 13, 8, 2, 11, 3, 15},
                     {11, 9, 5, 1, 12, 3, 13, 14, 6, 4, 7, 15, 2, 0, 8, 10}}),
};

// Which permutations the four bytes of a word pass, first to last.
constexpr Byte kChains[4][3] = {{0, 0, 1}, {1, 0, 0}, {0, 1, 1}, {1, 1, 0}};

constexpr Byte kMatrix[4][4] = {
    {0x01, 0xEF, 0x5B, 0x5B}, {0x5B, 0xEF, 0xEF, 0x01}, {0xEF, 0x5B, 0x01, 0xEF}, {0xEF, 0x01, 0xEF, 0x5B}};
constexpr unsigned kMatrixField = 0x169;

constexpr Byte kKeyCode[4][8] = {{0x01, 0xA4, 0x55, 0x87, 0x5A, 0x58, 0xDB, 0x9E},
                                 {0xA4, 0x56, 0x82, 0xF3, 0x1E, 0xC6, 0x68, 0xE5},
                                 {0x02, 0xA1, 0xFC, 0xC1, 0x47, 0xAE, 0x3D, 0x19},
                                 {0xA4, 0x55, 0x87, 0x5A, 0x58, 0xDB, 0x9E, 0x03}};
constexpr unsigned kKeyCodeField = 0x14D;

constexpr std::uint32_t MultiplyInField(unsigned a, unsigned b, unsigned polynomial) {
    unsigned product = 0;
    for (; b != 0; b >>= 1) {
        if (b & 1) product ^= a;
        a <<= 1;
        if (a & 0x100) a ^= polynomial;
    }
    return product;
}

constexpr std::uint32_t MatrixColumn(unsigned column, unsigned value) {
    std::uint32_t word = 0;
    for (unsigned row = 0; row < 4; ++row) {
        word |= MultiplyInField(value, kMatrix[row][column], kMatrixField) << 8 * row;
    }
    return word;
}

// Eight key bytes folded into one word.
std::uint32_t FoldKey(const std::byte* key) {
    std::uint32_t word = 0;
    for (unsigned row = 0; row < 4; ++row) {
        std::uint32_t sum = 0;
        for (unsigned i = 0; i < 8; ++i) {
            sum ^= MultiplyInField(std::to_integer<unsigned>(key[i]), kKeyCode[row][i], kKeyCodeField);
        }
        word |= sum << 8 * row;
    }
    return word;
}

std::uint32_t KeyWord(const std::byte* bytes) {
    std::uint32_t word = 0;
    for (unsigned i = 0; i < 4; ++i) word |= std::to_integer<std::uint32_t>(bytes[i]) << 8 * i;
    return word;
}

}  // namespace

FbxBlockCipher::FbxBlockCipher(Key key, WordOrder order) : reversed(order == WordOrder::File) {
    const std::uint32_t boxKeys[2] = {FoldKey(key.data() + 8), FoldKey(key.data())};
    for (unsigned column = 0; column < 4; ++column) {
        for (unsigned value = 0; value < 256; ++value) {
            const unsigned first = kPermutations[kChains[column][0]][value] ^ ByteOf(boxKeys[1], column);
            const unsigned second = kPermutations[kChains[column][1]][first] ^ ByteOf(boxKeys[0], column);
            boxes[column][value] = MatrixColumn(column, kPermutations[kChains[column][2]][second]);
        }
    }

    constexpr std::uint32_t kEveryByte = 0x01010101;
    const std::byte* const bytes = key.data();
    for (std::uint32_t i = 0; i < subkeys.size(); i += 2) {
        const std::uint32_t even = Substitute(i * kEveryByte, KeyWord(bytes + 8), KeyWord(bytes));
        const std::uint32_t odd =
            std::rotl(Substitute((i + 1) * kEveryByte, KeyWord(bytes + 12), KeyWord(bytes + 4)), 8);
        subkeys[i] = even + odd;
        subkeys[i + 1] = std::rotl(even + 2 * odd, 9);
    }
}

std::uint32_t FbxBlockCipher::ByteOf(std::uint32_t word, unsigned index) const {
    return word >> 8 * (reversed ? 3 - index : index) & 0xFF;
}

std::uint32_t FbxBlockCipher::Substitute(std::uint32_t word, std::uint32_t first,
                                         std::uint32_t second) const {
    std::uint32_t result = 0;
    for (unsigned column = 0; column < 4; ++column) {
        unsigned value = ByteOf(word, column);
        value = kPermutations[kChains[column][0]][value] ^ ByteOf(first, column);
        value = kPermutations[kChains[column][1]][value] ^ ByteOf(second, column);
        result ^= MatrixColumn(column, kPermutations[kChains[column][2]][value]);
    }
    return result;
}

std::uint32_t FbxBlockCipher::Mix(std::uint32_t word) const {
    return boxes[0][ByteOf(word, 0)] ^ boxes[1][ByteOf(word, 1)] ^ boxes[2][ByteOf(word, 2)] ^
           boxes[3][ByteOf(word, 3)];
}

FbxBlockCipher::Words FbxBlockCipher::Load(const std::byte* block) const {
    Words words;
    for (unsigned i = 0; i < 4; ++i) {
        const std::uint32_t word = KeyWord(block + 4 * i);
        words[i] = reversed ? __builtin_bswap32(word) : word;
    }
    return words;
}

void FbxBlockCipher::Store(const Words& words, std::byte* block) const {
    for (unsigned i = 0; i < 16; ++i) {
        const unsigned shift = 8 * (reversed ? 3 - i % 4 : i % 4);
        block[i] = static_cast<std::byte>(words[i / 4] >> shift & 0xFF);
    }
}

void FbxBlockCipher::Encrypt(std::span<std::byte> blocks) const {
    for (std::size_t at = 0; at + kBlockSize <= blocks.size(); at += kBlockSize) {
        auto [a, b, c, d] = Load(&blocks[at]);
        a ^= subkeys[0], b ^= subkeys[1], c ^= subkeys[2], d ^= subkeys[3];
        for (unsigned key = 8; key < 40; key += 2) {
            const std::uint32_t left = Mix(a);
            const std::uint32_t right = Mix(std::rotl(b, 8));
            c = std::rotr(c ^ (left + right + subkeys[key]), 1);
            d = std::rotl(d, 1) ^ (left + 2 * right + subkeys[key + 1]);
            std::swap(a, c);
            std::swap(b, d);
        }
        Store({c ^ subkeys[4], d ^ subkeys[5], a ^ subkeys[6], b ^ subkeys[7]}, &blocks[at]);
    }
}

void FbxBlockCipher::Decrypt(std::span<std::byte> blocks) const {
    for (std::size_t at = 0; at + kBlockSize <= blocks.size(); at += kBlockSize) {
        auto [c, d, a, b] = Load(&blocks[at]);
        c ^= subkeys[4], d ^= subkeys[5], a ^= subkeys[6], b ^= subkeys[7];
        for (unsigned key = 40; key > 8;) {
            key -= 2;
            std::swap(a, c);
            std::swap(b, d);
            const std::uint32_t left = Mix(a);
            const std::uint32_t right = Mix(std::rotl(b, 8));
            c = std::rotl(c, 1) ^ (left + right + subkeys[key]);
            d = std::rotr(d ^ (left + 2 * right + subkeys[key + 1]), 1);
        }
        Store({a ^ subkeys[0], b ^ subkeys[1], c ^ subkeys[2], d ^ subkeys[3]}, &blocks[at]);
    }
}

}  // namespace fbxkit
