#pragma once

#include <cstdint>
#include <cstdio>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

enum FbxSeekOrigin : int { kSeekBegin = 0, kSeekCurrent = 1, kSeekEnd = 2 };

/// What a caller implements to have a scene read from something other than a file. Sizes and positions are in
/// bytes.
class FbxStreamBase {
public:
    enum State : int {
        kClosed = 0,
        kOpen = 1,
        kEmptied = 2,  // closed, and its content was discarded
    };

    virtual State GetState() = 0;
    /// Opens the stream. The parameter means what the stream chooses: the reader hands on what the caller
    /// gave it.
    virtual bool Open(void* parameter) = 0;
    virtual bool Close() = 0;
    virtual bool Flush() = 0;

    /// Writes bytes and answers how many; `Read` likewise.
    virtual std::int64_t Write(const void* data, std::int64_t size) = 0;
    virtual std::int64_t Read(void* buffer, std::int64_t size) = 0;

    /// Reads a line with its ending (one CR or LF), or a token up to the next white space, which is consumed
    /// but not stored. Answers the buffer, or null when the stream had nothing left.
    virtual char* ReadString(char* buffer, std::int64_t size, bool token = false);

    /// The format that the stream holds, as an index into the format registry; -1 for none.
    virtual int GetReaderId() const = 0;
    virtual int GetWriterId() const = 0;

    virtual void Seek(std::int64_t offset, FbxSeekOrigin origin) = 0;
    virtual std::int64_t GetPosition() const = 0;
    virtual void SetPosition(std::int64_t position) = 0;

    virtual int GetError() const = 0;
    virtual void ClearError() = 0;

    virtual ~FbxStreamBase() = default;
};

/// A stream over a file of its own in the temporary folder. `Flush` discards the content and deletes the
/// file, as does the destructor.
class FbxStdioStream : public FbxStreamBase {
public:
    FbxStdioStream() = default;
    FbxStdioStream(const FbxStdioStream&) = delete;
    FbxStdioStream& operator=(const FbxStdioStream&) = delete;
    ~FbxStdioStream() override;

    State GetState() override;
    bool Open(void* parameter) override;
    bool Close() override;
    bool Flush() override;
    std::int64_t Write(const void* data, std::int64_t size) override;
    std::int64_t Read(void* buffer, std::int64_t size) override;
    int GetReaderId() const override { return -1; }
    int GetWriterId() const override { return -1; }
    void Seek(std::int64_t offset, FbxSeekOrigin origin) override;
    std::int64_t GetPosition() const override;
    void SetPosition(std::int64_t position) override { Seek(position, kSeekBegin); }
    int GetError() const override { return file ? std::ferror(file) : 0; }
    void ClearError() override {
        if (file) std::clearerr(file);
    }

private:
    std::FILE* file = nullptr;
    bool emptied = false;
    FbxUtf8String path;
};

}  // namespace fbxkit
