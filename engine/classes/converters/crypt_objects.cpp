#include "engine/classes/converters/crypt_objects.h"

#include "engine/classes/member_rows.h"
#include "engine/core/value/ozr_errors.h"

using namespace std::chrono_literals;

namespace {

enum Method : int {
    EncryptString = 31,
    DecryptString,
    CloseMethod,
    ReadMethod,
    ReadLineMethod,
    WriteMethod,
    WriteStringMethod,
    GetHashData,
    HashString
};
enum Property : int { Algorithm = 0 };

} // namespace

const OzrFilterObject::Family OzrCryptObject::family{
    .errors = "SEC",
    .closeMethod = CloseMethod,
    .noWriteMember = 8,
    .noReadMember = 9,
    .wrongOrder = 7,
    .unknownType = 5,
    .endsWithNull = false,
};

void OzrCryptObject::OnReadFailure() {
    OzrVm* vm = ContextOf(*this).Vm();
    if (!vm || !vm->IsOwnThread()) return;
    const OzrVm::Lending lending(*vm);
    vm->Stopping().WaitFor(1s);
}

bool OzrCryptObject::TakeAlgorithm(int32_t algorithm) {
    algorithm_ = algorithm;
    return SetProperty(Algorithm, OzrData::OfInteger(algorithm), false);
}

std::optional<std::string> OzrCryptObject::Take(CryptResult result) const {
    if (result) return std::move(result.data);
    Fail(static_cast<int>(result.error), {static_cast<int64_t>(result.systemCode)});
    return {};
}

// Ciphers.

bool OzrCipherObject::CheckKey(std::span<OzrData> arguments) {
    if (!Context().ToString(arguments[1]) || !Context().ToInteger(arguments[2])) return false;
    static const NameKey blowfish("CALG_BLOWFISH"); // missing where there is none
    const CryptError error =
        CheckCipher(arguments[1].Text(), arguments[2].Integer(), Class().FindConstant(blowfish) != nullptr);
    return error == CryptError::None || Fail(static_cast<int>(error));
}

bool OzrCipherObject::Initialize(std::span<OzrData> arguments) {
    if (arguments.size() != 3)
        return Context().Errors().SetError("OZR", OzrErrors::WrongConstructorArgument), false;
    if (!TakeStream(arguments[0]) || !CheckKey(arguments)) return false;
    key_ = arguments[1].Text();
    return TakeAlgorithm(arguments[2].Integer());
}

bool OzrCipherObject::CallOnText(TextFunction* function, std::span<OzrData> arguments, OzrData& result) {
    if (!Context().ToString(arguments[0]) || !CheckKey(arguments)) return false;
    const auto text = Take(function(arguments[2].Integer(), arguments[1].Text(), arguments[0].Text()));
    result.SetString(text.value_or(""));
    return text.has_value();
}

bool OzrEncrypterObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    return id == EncryptString ? CallOnText(EncryptText, arguments, result)
                               : OzrCipherObject::CallMethod(id, arguments, result);
}

std::optional<std::string> OzrEncrypterObject::Transform(std::string_view bytes) {
    return Take(EncryptBuffer(algorithm_, key_, bytes));
}

bool OzrDecrypterObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    return id == DecryptString ? CallOnText(DecryptText, arguments, result)
                               : OzrCipherObject::CallMethod(id, arguments, result);
}

std::optional<std::string> OzrDecrypterObject::Transform(std::string_view bytes) {
    return Take(DecryptBuffer(algorithm_, key_, bytes));
}

// Hashes.

bool OzrHashObject::Initialize(std::span<OzrData> arguments) {
    if (arguments.size() != 2)
        return Context().Errors().SetError("OZR", OzrErrors::WrongConstructorArgument), false;
    if (!TakeStream(arguments[0]) || !Context().ToInteger(arguments[1])) return false;
    const CryptError error = CheckHash(arguments[1].Integer());
    if (error != CryptError::None) return Fail(static_cast<int>(error));
    return TakeAlgorithm(arguments[1].Integer());
}

bool OzrHashObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id == GetHashData) {
        if (!IsClosed()) return Fail(family.wrongOrder);
        result.SetString(hash_);
        return true;
    }
    if (id != HashString) return OzrCryptObject::CallMethod(id, arguments, result);
    if (!Context().ToString(arguments[0]) || !Context().ToInteger(arguments[1])) return false;
    const auto hash = Take(HashBuffer(arguments[1].Integer(), arguments[0].Text()));
    if (hash) result.SetString(*hash);
    return hash.has_value();
}

std::optional<std::string> OzrHashObject::Transform(std::string_view bytes) {
    auto hash = Take(HashBuffer(algorithm_, bytes));
    if (!hash) return {};
    hash_ = std::move(*hash);
    return std::string(bytes);
}

namespace {

constexpr OzrPropertyEntry properties[] = {
    {.name = "Algorithm", .id = Algorithm, .type = OzrDataType::Integer},
    {.name = "FileName", .id = 71, .type = OzrDataType::String},
    {.name = "PathName", .id = 72, .type = OzrDataType::String},
};

constexpr OzrMethodEntry closeRow = Changes("Close", CloseMethod, "void", {0, 1}, "closesStream");
constexpr OzrMethodEntry readRow = Changes("Read", ReadMethod, "ByteArray", {0, 1}, "count");
constexpr OzrMethodEntry readLineRow = Changes("ReadLine", ReadLineMethod, "String");
constexpr OzrMethodEntry writeRow = Changes("Write", WriteMethod, "void", 1, "value");
constexpr OzrMethodEntry writeStringRow = Changes("WriteString", WriteStringMethod, "void", 1, "text");

constexpr OzrConstantEntry ciphers[] = {
    {.name = "CALG_BLOWFISH", .integer = CryptAlgorithm::blowfish},
    {.name = "CALG_DES", .integer = CryptAlgorithm::des},
    {.name = "CALG_3DES_EEE", .integer = CryptAlgorithm::tripleDes},
    {.name = "CALG_3DES_EDE", .integer = CryptAlgorithm::twoKeyTripleDes},
    {.name = "CALG_RC2", .integer = CryptAlgorithm::rc2},
    {.name = "CALG_BLOWFISH2", .integer = CryptAlgorithm::bareBlowfish},
    {.name = "CALG_BLOWFISH3", .integer = CryptAlgorithm::paddedBlowfish},
};

constexpr OzrMethodEntry encryptorMethods[] = {
    closeRow, readRow, writeRow, writeStringRow,
    Reads("EncryptString", EncryptString, "String", 3, "text, key, algorithm")};
constexpr OzrClassEntry encryptor{.name = "Encryptor",
                                  .baseClass = "Object",
                                  .factory = MakeObject<OzrEncrypterObject>,
                                  .number = 0,
                                  .properties = properties,
                                  .methods = encryptorMethods,
                                  .constants = ciphers};

constexpr OzrMethodEntry decryptorMethods[] = {
    closeRow, readRow, readLineRow, writeRow,
    Reads("DecryptString", DecryptString, "String", 3, "text, key, algorithm")};
constexpr OzrClassEntry decryptor{.name = "Decryptor",
                                  .baseClass = "Object",
                                  .factory = MakeObject<OzrDecrypterObject>,
                                  .number = 1,
                                  .properties = properties,
                                  .methods = decryptorMethods,
                                  .constants = ciphers};

// The last four are names only: no object takes them.
constexpr OzrConstantEntry hashes[] = {
    {.name = "HALG_SHA1", .integer = HashAlgorithm::sha1},
    {.name = "HALG_MD4", .integer = HashAlgorithm::md4},
    {.name = "HALG_MD5", .integer = HashAlgorithm::md5},
    {.name = "HALG_SHA_256", .integer = 3},
    {.name = "HALG_SHA_512", .integer = 4},
    {.name = "HALG_HMAC_SHA_256", .integer = 3},
    {.name = "HALG_HMAC_SHA_512", .integer = 4},
};
constexpr OzrMethodEntry hashMethods[] = {
    closeRow,
    readRow,
    readLineRow,
    writeRow,
    writeStringRow,
    Reads("GetHashData", GetHashData, "String"),
    Reads("HashString", HashString, "String", 2, "text, algorithm"),
};
constexpr OzrClassEntry hash{.name = "Hash",
                             .baseClass = "Object",
                             .factory = MakeObject<OzrHashObject>,
                             .number = 2,
                             .properties = properties,
                             .methods = hashMethods,
                             .constants = hashes};

constexpr const OzrClassEntry* classes[] = {&encryptor, &decryptor, &hash};

} // namespace

const OzrPackageEntry securityPackage{
    .name = "Security",
    .code = 0x500A,
    .messageName = "sec",
    .messageFile = "sec_msg.xml",
    .classes = classes,
};
