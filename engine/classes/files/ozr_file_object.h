// The class File: one open file.
#pragma once

#include "engine/vm/context/ozr_context.h"
#include "platform/base/files/written_files.h"

extern const OzrClassEntry fileClass;

class OzrFileObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    ~OzrFileObject() override { CloseForNobody(); }
    OzrNode* Clone() const override { return new OzrFileObject(*this); }

    // The result is the new object. The name is the script's own for the file on disk; modes are those of
    // fopen.
    static bool Open(OzrContext& context, std::string_view name, const std::string& diskName,
                     const char* mode, OzrData& result);

    // Ends a larger piece, so that a full disk is an error of who has written it. Other streams need no such
    // end.
    static bool WriteThrough(OzrObject& stream);

    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool Destroy() override;
    void ReleaseReferences() override;

protected:
    OzrFileObject(const OzrFileObject& source) : OzrObject(source) {} // a closed one

private:
    struct Closer {
        void operator()(std::FILE* file) const { (void)plat::CloseFile(file); }
    };

    bool Fail(int code, MessageArguments arguments = {}) const;
    bool Close();
    void CloseForNobody();
    bool Seek(OzrData& offset, OzrData& result);
    bool ReadBytes(std::span<OzrData> arguments, std::string& bytes);
    bool Read(std::span<OzrData> arguments, OzrData& result);
    bool ReadBinary(std::span<OzrData> arguments, OzrData& result);
    bool ReadLine(OzrData& result);
    bool Write(std::string_view bytes);
    bool FailToWrite();
    bool WriteValue(OzrData value);

    std::unique_ptr<std::FILE, Closer> file_;
};
