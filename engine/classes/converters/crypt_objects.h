// The classes of the package "Security": filters that encrypt, decrypt and hash. Each also works on single
// texts.
#pragma once

#include "engine/classes/converters/ozr_filter_object.h"
#include "engine/io/formats/crypt_algorithms.h"

extern const OzrPackageEntry securityPackage;

class OzrCryptObject : public OzrFilterObject {
public:
    OzrCryptObject(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name)
        : OzrFilterObject(context, itsClass, name, family) {}

protected:
    static const Family family;

    void OnReadFailure() override; // takes a while, which slows down the guessing of keys
    bool TakeAlgorithm(int32_t algorithm);
    std::optional<std::string> Take(CryptResult result) const;

    int32_t algorithm_ = 0;
};

// Encryptor and Decryptor.
class OzrCipherObject : public OzrCryptObject {
public:
    using OzrCryptObject::OzrCryptObject;
    bool Initialize(std::span<OzrData> arguments) override;

protected:
    bool CheckKey(std::span<OzrData> arguments); // the second and third
    using TextFunction = CryptResult(int32_t algorithm, std::string_view key, std::string_view text);
    bool CallOnText(TextFunction* function, std::span<OzrData> arguments, OzrData& result);

    std::string key_;
};

class OzrEncrypterObject : public OzrCipherObject {
public:
    using OzrCipherObject::OzrCipherObject;
    OzrNode* Clone() const override { return new OzrEncrypterObject(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    std::optional<std::string> Transform(std::string_view bytes) override;
};

class OzrDecrypterObject : public OzrCipherObject {
public:
    using OzrCipherObject::OzrCipherObject;
    OzrNode* Clone() const override { return new OzrDecrypterObject(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    std::optional<std::string> Transform(std::string_view bytes) override;
};

// Lets everything pass as it is, and keeps its hash.
class OzrHashObject : public OzrCryptObject {
public:
    using OzrCryptObject::OzrCryptObject;
    OzrNode* Clone() const override { return new OzrHashObject(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    std::optional<std::string> Transform(std::string_view bytes) override;

private:
    std::string hash_;
};
