// The storage of arrays does what a plain map from texts to values would do.
#include "engine/classes/arrays/array_elements.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace {

// Elements are told apart by their numbers, and some of them have the same text.
std::string SortText(int number) {
    static const char* const texts[] = {"b", "long text 1", "a", "long te", "long text 2", "", "long tex"};
    return texts[static_cast<size_t>(number) % std::size(texts)];
}

// Written as simply as possible.
class Model {
public:
    std::map<std::string, std::string> values; // no text: null
    int length = 0;

    void Store(const std::string& key, const std::string& value) {
        values[key] = value;
        if (ArrayKey(key).IsIndex()) length = std::max(length, std::stoi(key) + 1);
    }
    void Erase(const std::string& key) {
        if (!values.erase(key) || !ArrayKey(key).IsIndex()) return;
        const int from = std::stoi(key);
        const auto later = Take([&](int index) { return index > from; });
        for (const auto& [index, value] : later) values[std::to_string(index - 1)] = value;
        length--;
    }
    void Reverse() {
        for (const auto& [index, value] : Take([](int) { return true; }))
            values[std::to_string(length - 1 - index)] = value;
    }
    void Sort() {
        std::vector<std::string> sorted;
        for (const auto& [index, value] : Take([](int) { return true; })) sorted.push_back(value);
        for (size_t i = 0; i < sorted.size(); i++) {
            size_t smallest = i;
            for (size_t j = i + 1; j < sorted.size(); j++)
                if (SortText(std::stoi(sorted[j])) < SortText(std::stoi(sorted[smallest]))) smallest = j;
            std::swap(sorted[i], sorted[smallest]);
        }
        for (size_t i = 0; i < sorted.size(); i++) values[std::to_string(i)] = sorted[i];
    }

private:
    // Those that hold something, by index; the others of them go.
    std::map<int, std::string> Take(const std::function<bool(int)>& isWanted) {
        std::map<int, std::string> taken;
        std::erase_if(values, [&](const auto& each) {
            if (!ArrayKey(each.first).IsIndex() || !isWanted(std::stoi(each.first))) return false;
            if (!each.second.empty()) taken[std::stoi(each.first)] = each.second;
            return true;
        });
        return taken;
    }
};

std::string TextOf(const OzrData& value) {
    return value.IsNull() ? std::string() : std::to_string(value.Index());
}

void ExpectSame(const ArrayElements& elements, const Model& model) {
    ASSERT_EQ(elements.Length(), model.length);
    std::vector<std::string> keys;
    for (const auto& [key, value] : model.values) {
        keys.push_back(key);
        const auto* element = elements.Find(std::string_view(key));
        ASSERT_TRUE(element) << key;
        ASSERT_EQ(TextOf(element->Value()), value) << key;
    }
    std::vector<std::string> found;
    for (const OzrData& key : elements.Keys()) found.emplace_back(key.Text());
    ASSERT_EQ(found, keys);
}

} // namespace

TEST(ArrayElements, BehaveLikeAMapOfTexts) {
    std::mt19937 random(1);
    const auto draw = [&](int below) { return static_cast<int>(random() % static_cast<unsigned>(below)); };
    for (int round = 0; round < 100; round++) {
        ArrayElements elements;
        Model model;
        const int spread = round % 3 == 0 ? 1000 : 12; // some keys are far from the others
        for (int step = 0; step < 60; step++) {
            const int names = round % 2 ? 26 : 3; // many are found in another way than few
            const std::string key = draw(names) < names / 3 + 1
                                        ? std::string(2, static_cast<char>('a' + draw(names)))
                                        : std::to_string(draw(step % 4 ? 12 : spread));
            switch (draw(12)) {
            case 0:
                elements.Reverse();
                model.Reverse();
                break;
            case 1:
                elements.Sort([](OzrData& value) {
                    value.SetString(SortText(value.Index()));
                    return true;
                });
                model.Sort();
                break;
            case 2:
            case 3:
                elements.Erase(std::string_view(key));
                model.Erase(key);
                break;
            case 4:
                elements.Make(std::string_view(key)).Reference();
                if (!model.values.contains(key)) model.Store(key, "");
                break;
            default: {
                const std::string value = std::to_string(step);
                OzrData numbered;
                numbered.SetVariable(step);
                const OzrData name = OzrData::OfText(key);
                elements.Make(draw(2) ? ArrayKey(name) : ArrayKey(key)).Store(numbered);
                model.Store(key, value);
            }
            }
            // Whoever looks at an element makes the array look at it, too: changes also follow each other
            // alone.
            if (round % 4 < 2) ExpectSame(elements, model);
            if (HasFatalFailure()) return;
        }
        ExpectSame(elements, model);
        ExpectSame(ArrayElements(elements), model);
    }
}

TEST(ArrayElements, SortManyLikeASelectionSort) {
    std::mt19937 random(1);
    for (const int round : {0, 1, 2}) { // numbers, texts, both: only then equal ones can be told apart
        ArrayElements elements;
        std::vector<std::pair<std::string, OzrDataType>> expected;
        for (int32_t i = 0; i < 2500; i++) {
            const std::string start = random() % 2 ? "" : "1234567";
            OzrData value = OzrData::OfText(start + std::to_string(random() % 1000));
            if (round == 0 || (round == 2 && random() % 2)) value.SetInteger(value.ToInteger());
            elements.Make(i).Store(value);
            expected.emplace_back(value.GetText(), value.Type());
        }
        for (auto at = expected.begin(); at != expected.end(); ++at)
            std::iter_swap(at, std::min_element(at, expected.end(), [](const auto& a, const auto& b) {
                               return a.first < b.first;
                           }));
        elements.Sort({});
        for (int32_t i = 0; i < 2500; i++) {
            const OzrData& value = elements.Find(i)->Value();
            ASSERT_EQ(std::pair(value.GetText(), value.Type()), expected[static_cast<size_t>(i)]) << i;
        }
    }
}

TEST(ArrayElements, KeepTheirReferences) {
    ArrayElements elements;
    for (int i = 0; i < 3; i++) elements.Make(i).Store(OzrData::OfInteger(i));
    const OzrData second = elements.Make(1).Reference();
    const ArrayElements copy(elements);
    elements.Erase(0);
    second.HandleTarget().SetInteger(7);
    EXPECT_EQ(elements.Find(0)->Value().ToInteger(), 7);
    EXPECT_EQ(copy.Find(1)->Value().ToInteger(), 1) << "a copy has values of its own";
    elements.Clear();
    EXPECT_EQ(second.HandleTarget().ToInteger(), 7);
}

TEST(ArrayElements, TellIndexesFromOtherKeys) {
    const std::pair<const char*, int> cases[] = {
        {"0", 0},   {"12", 12},  {"012", -1},        {"-1", -1},
        {"", -1},   {"1.0", -1}, {"2147483647", -1}, {"2147483646", 2147483646},
        {"-0", -1}, {"+1", -1},  {" 1", -1},         {"99999999999", -1}};
    for (const auto& [text, index] : cases) EXPECT_EQ(ArrayKey(std::string_view(text)).index, index) << text;
}
