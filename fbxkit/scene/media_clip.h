#pragma once

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

/// An external media file that has a duration: where it is, which part of it is used, and how it plays.
/// Videos and sounds derive from it.
class FbxMediaClip : public FbxObject {
    FBX_OBJECT_CLASS(FbxMediaClip, FbxObject)
public:
    // The file. An empty path changes nothing and answers false.

    virtual bool SetPath(FbxTextView path) { return ChangeFile(Path(), path); }
    FbxUtf8String GetPath() const { return Path().Get(); }
    /// The path as seen from the folder of the document.
    virtual bool SetRelativePath(FbxTextView path) { return ChangeFile(RelPath(), path); }
    FbxUtf8String GetRelativePath() const { return RelPath().Get(); }

    /// Whether the file still is in the format in which it was first stored; true for a new clip.
    void SetOriginalFormat(bool isOriginal) { originalFormat = isOriginal; }
    bool GetOriginalFormat() const { return originalFormat; }
    /// The name under which the file was first stored.
    void SetOriginalFilename(FbxTextView name) { originalFilename = name; }
    const FbxUtf8String& GetOriginalFilename() const { return originalFilename; }

    // Playing: the part of the file from "ClipIn" to "ClipOut", shifted in time by "Offset".

    void SetClipIn(FbxTimeValue time) { ClipIn().Set(time); }
    FbxTimeValue GetClipIn() const { return ClipIn().Get(); }
    void SetClipOut(FbxTimeValue time) { ClipOut().Set(time); }
    FbxTimeValue GetClipOut() const { return ClipOut().Get(); }
    void SetOffset(FbxTimeValue time) { Offset().Set(time); }
    FbxTimeValue GetOffset() const { return Offset().Get(); }
    /// A factor: 1 is the speed of the file. New clips have 0.
    void SetPlaySpeed(double speed) { PlaySpeed().Set(speed); }
    double GetPlaySpeed() const { return PlaySpeed().Get(); }
    /// Whether the clip goes on playing while the time line stands still.
    void SetFreeRunning(bool on) { FreeRunning().Set(on); }
    bool GetFreeRunning() const { return FreeRunning().Get(); }
    void SetLoop(bool on) { Loop().Set(on); }
    bool GetLoop() const { return Loop().Get(); }
    void SetMute(bool on) { Mute().Set(on); }
    bool GetMute() const { return Mute().Get(); }
    /// Where an application plays the clip from.
    enum class Access : std::int32_t { kDisk = 0, kMemory = 1, kDiskAsync = 2 };
    void SetAccessMode(Access mode) { AccessMode().Set(mode); }
    Access GetAccessMode() const { return AccessMode().Get(); }
    /// The colour in which applications show the clip. Its alpha is dropped; reading answers 1.
    void SetColor(const FbxColorValue& color) {
        Color().Set({color.GetRed(), color.GetGreen(), color.GetBlue()});
    }
    FbxColorValue GetColor() const { return FbxColorValue(Color().Get()); }

    /// Forgets the original format and file name. Properties stay as they are.
    virtual void Reset();
    FbxObject& Copy(const FbxObject& other) override;
    FbxStringListT GetTypeFlags() const override;

    // Properties.

    // clang-format off
    enum PropertyId {
        kPath = FbxObject::kPropertyEnd, kRelPath, kColor, kClipIn, kClipOut, kOffset, kPlaySpeed,
        kFreeRunning, kLoop, kMute, kAccessMode, kPropertyEnd
    };
    // clang-format on
    FbxPropertyT<FbxUtf8String> Path() const { return Property<FbxUtf8String>(kPath); }
    FbxPropertyT<FbxUtf8String> RelPath() const { return Property<FbxUtf8String>(kRelPath); }
    FbxPropertyT<FbxVec3> Color() const { return Property<FbxVec3>(kColor); }
    FbxPropertyT<FbxTimeValue> ClipIn() const { return Property<FbxTimeValue>(kClipIn); }
    FbxPropertyT<FbxTimeValue> ClipOut() const { return Property<FbxTimeValue>(kClipOut); }
    FbxPropertyT<FbxTimeValue> Offset() const { return Property<FbxTimeValue>(kOffset); }
    FbxPropertyT<double> PlaySpeed() const { return Property<double>(kPlaySpeed); }
    FbxPropertyT<bool> FreeRunning() const { return Property<bool>(kFreeRunning); }
    FbxPropertyT<bool> Loop() const { return Property<bool>(kLoop); }
    FbxPropertyT<bool> Mute() const { return Property<bool>(kMute); }
    FbxPropertyT<Access> AccessMode() const { return Property<Access>(kAccessMode); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    static bool ChangeFile(FbxPropertyT<FbxUtf8String> property, FbxTextView path);

    bool originalFormat = true;
    FbxUtf8String originalFilename;
};

}  // namespace fbxkit
