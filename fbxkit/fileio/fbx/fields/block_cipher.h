#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace fbxkit {

/// The cipher of encrypted files: Twofish with a 128-bit key, each 16-byte block on its own.
class FbxBlockCipher {
public:
    static constexpr std::size_t kBlockSize = 16;
    using Key = std::span<const std::byte, 16>;

    /// The order of the bytes in a word. Files have the opposite of the published cipher, which is only here
    /// because it has known answers to test against.
    enum class WordOrder { File, Published };

    explicit FbxBlockCipher(Key key, WordOrder order = WordOrder::File);

    /// Encrypts whole blocks in place.
    void Encrypt(std::span<std::byte> blocks) const;
    /// Decrypts whole blocks in place.
    void Decrypt(std::span<std::byte> blocks) const;

private:
    using Words = std::array<std::uint32_t, 4>;

    std::uint32_t ByteOf(std::uint32_t word, unsigned index) const;
    std::uint32_t Substitute(std::uint32_t word, std::uint32_t first, std::uint32_t second) const;
    std::uint32_t Mix(std::uint32_t word) const;
    Words Load(const std::byte* block) const;
    void Store(const Words& words, std::byte* block) const;

    bool reversed;
    std::array<std::uint32_t, 40> subkeys;
    std::array<std::array<std::uint32_t, 256>, 4> boxes;  // keyed, with the column of the matrix
};

}  // namespace fbxkit
