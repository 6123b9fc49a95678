#include "engine/core/object/ozr_node_manager.h"
#include "engine/core/value/ozr_exception.h"

#include <gtest/gtest.h>

#include <random>
#include <thread>

namespace {

class Node : public OzrNode {
public:
    Node(OzrNodeManager& manager, std::string_view name) : OzrNode(name) {
        manager.Register(*this);
        alive++;
    }
    Node(const Node& source) : OzrNode(source), value(source.value) { alive++; }
    ~Node() override { alive--; }
    OzrNode* Clone() const override { return new Node(*this); }
    bool OnChildAdded(OzrNode&) override { return accepts; }
    void OnLastRelease() override { deaths += Name(); } // under the manager's lock
    void ForgetNodes() override { friendNode = {}; }

    int value = 0;
    bool accepts = true;
    NodeRef<> friendNode;
    static inline std::atomic<int> alive = 0;
    static inline std::string deaths;
};

class NodeTest : public testing::Test {
protected:
    NodeTest() { Node::deaths.clear(); }
    ~NodeTest() override {
        root = {};
        manager.FreeAllNodes();
        EXPECT_EQ(Node::alive, 0);
        EXPECT_EQ(manager.CountSurplusReleases(), 0u);
    }

    NodeRef<Node> Make(std::string_view name) { return NodeRef<Node>::Adopt(new Node(manager, name)); }
    Node& Add(OzrNode& parent, std::string_view name, int32_t arrayIndex = -1) {
        auto child = Make(name);
        EXPECT_TRUE(manager.AttachChild(parent, *child, arrayIndex));
        return *child;
    }

    // "a b[x x]": children by name, elements in brackets.
    static std::string Draw(const OzrNode& node) {
        std::string text = node.Name();
        if (node.FirstElement() && node.Kind() != NodeKind::Template) {
            text += '[';
            for (OzrNode* each = node.FirstElement(); each; each = each->NextElement())
                text += (each == node.FirstElement() ? "" : " ") + Draw(*each);
            text += ']';
        }
        if (node.FirstChild()) {
            text += '(';
            for (OzrNode* each = node.FirstChild(); each; each = each->NextSibling())
                text += (each == node.FirstChild() ? "" : " ") + Draw(*each);
            text += ')';
        }
        return text;
    }

    OzrNodeManager manager;
    NodeRef<Node> root = Make("root");
};

TEST_F(NodeTest, KeepsChildrenInOrderAndFindsThemByName) {
    Node& a = Add(*root, "a");
    Node& b = Add(*root, "");
    auto first = Make("First");
    root->InsertBefore(*first, &a);
    EXPECT_EQ(Draw(*root), "root(First a )");
    EXPECT_EQ(root->FindChild("FIRST"), first.get());
    EXPECT_EQ(b.GetPath(), "root.");
    EXPECT_EQ(b.GetPathOrDefault("x"), "root.x");
    EXPECT_THROW(a.InsertBefore(*Make("c"), &b), OzrException);

    const Shape shape = root->GetShape();
    for (int i = 0; i < 100; i++) Add(*root, "n" + std::to_string(i % 50));
    EXPECT_NE(root->GetShape(), shape);
    OzrNode* n40 = root->FindChild("N40");
    ASSERT_TRUE(n40);
    OzrNode* second = root->FindNextNamesake(*n40);
    ASSERT_TRUE(second);
    EXPECT_EQ(root->FindNextNamesake(*second), nullptr);
    root->RemoveChild(*n40);
    EXPECT_EQ(root->FindChild("n40"), second);
    second->SetName("other");
    EXPECT_EQ(root->FindChild("n40"), nullptr);
    EXPECT_EQ(root->FindChild("Other"), second);
    // The second byte of this character is the letter "A" in one name and "a" in the other.
    Add(*root, "\x83\x41");
    EXPECT_EQ(root->FindChild("\x83\x61"), nullptr);
}

TEST_F(NodeTest, LetsGoOfTheChildrenAtOnceAndOfTheNodeInASweep) {
    {
        auto parent = Make("p");
        Add(Add(*parent, "c"), "g");
        Add(*parent, "d");
    }
    EXPECT_EQ(Node::deaths, "gcdp");
    EXPECT_EQ(Node::alive, 5);
    EXPECT_EQ(manager.CountDeadNodes(), 4u);

    auto parent = Make("q");
    Node* raw = parent.get();
    parent = {};
    const NodeRef<Node> revived(raw);
    EXPECT_EQ(manager.CollectGarbage(0, false), 2u);
    EXPECT_EQ(Node::alive, 2);
    EXPECT_EQ(manager.FindByIdentity(revived->Identity()).get(), revived.get());
}

TEST_F(NodeTest, ElementsKeepWhatIsInThemWhenTheirArrayGoes) {
    Node& array = Add(*root, "a", 2);
    Add(array, "m");
    Node& rows = Add(array, "rows", 1);
    Add(rows, "cell");
    const NodeRef<> held(array.LastElement());
    root->RemoveChild(array);
    manager.CollectGarbage(0, true);
    EXPECT_EQ(Draw(*held), "a(m rows[rows(cell)])");
    EXPECT_EQ(Draw(*root), "root");
}

TEST_F(NodeTest, FreesDeepTreesWithoutRecursion) {
    auto top = Make("top");
    Node* node = top.get();
    for (int i = 0; i < 200000; i++) node = &Add(*node, "n");
    top = {};
    EXPECT_EQ(manager.CollectGarbage(0, true), 1u);
}

TEST_F(NodeTest, SweepsStopAndGoOn) {
    for (int i = 0; i < 300000; i++) Make("n");
    EXPECT_GT(manager.CollectGarbage(1, false), 1u);
    EXPECT_TRUE(manager.HasUnfinishedSweep());
    Make("new");
    EXPECT_EQ(manager.CollectGarbage(0, true), 1u);
    EXPECT_FALSE(manager.HasUnfinishedSweep());
}

TEST_F(NodeTest, CountsOnManyThreads) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++)
        threads.emplace_back([this] {
            for (int step = 0; step < 5000; step++) {
                const NodeRef<Node> shared = root, own = Make("own");
                if (step % 100 == 0) manager.CollectGarbage(0, false);
            }
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(root->RefCount(), 1);
    EXPECT_EQ(manager.CollectGarbage(0, true), 1u);
}

TEST_F(NodeTest, FreesCyclesWhenTheManagerEnds) {
    auto a = Make("a"), b = Make("b");
    a->friendNode = NodeRef<>(b.get());
    b->friendNode = NodeRef<>(a.get());
    a = {}, b = {};
    EXPECT_EQ(manager.CollectGarbage(0, true), 3u);
    root = {};
    manager.FreeAllNodes();
    EXPECT_EQ(Node::alive, 0);
}

TEST_F(NodeTest, OutlivesItsManagerInOutsideHands) {
    NodeRef<Node> kept;
    {
        OzrNodeManager other;
        kept = NodeRef<Node>::Adopt(new Node(other, "kept"));
    }
    EXPECT_EQ(Node::alive, 2);
    kept = {};
    EXPECT_EQ(Node::alive, 1);
}

TEST_F(NodeTest, CountsAReleaseTooManyAndStillFreesTheNode) {
    OzrNodeManager other;
    Node* node = new Node(other, "n");
    node->Release();
    node->Release();
    EXPECT_EQ(other.CountSurplusReleases(), 1u);
    EXPECT_EQ(other.CollectGarbage(0, true), 0u);
}

TEST_F(NodeTest, MembersOfArraysComeIntoEveryElement) {
    Node& table = Add(*root, "t", 2);
    EXPECT_EQ(Draw(*root), "root(t[t t])");
    Node& row = Add(table, "r", 3); // an array in an array
    Add(row, "x");
    Node& plain = Add(table, "s");
    Add(plain, "y");
    const std::string element = "t(r[r(x) r(x) r(x)] s(y))";
    const std::string members = "(r(x) s(y))";
    EXPECT_EQ(Draw(*root), "root(t[" + element + " " + element + "]" + members + ")");

    // A later element gets the same as those from before the members.
    ASSERT_TRUE(manager.AppendElements(table, table.LastElement(), 1));
    EXPECT_EQ(Draw(table), "t[" + element + " " + element + " " + element + "]" + members);

    OzrNode* first = table.FirstElement();
    EXPECT_EQ(first->Kind(), NodeKind::Element);
    EXPECT_EQ(first->Parent(), root.get());
    EXPECT_EQ(first->FirstChild()->ArrayOwner(), &row);
    table.RemoveArrayElement(*first);
    table.RemoveChild(row);
    EXPECT_EQ(Draw(table), "t[t(s(y)) t(s(y))](s(y))");
    root->RemoveChild(table);
    EXPECT_EQ(manager.CollectGarbage(0, true), 1u);
}

TEST_F(NodeTest, ArraysMayHaveManyElementsAndAParentMayRefuseThem) {
    Node& array = Add(*root, "a", 40000);
    EXPECT_EQ(array.ArrayIndex(), 40000);
    size_t count = 0;
    for (OzrNode* each = array.FirstElement(); each; each = each->NextElement()) count++;
    EXPECT_EQ(count, 40000u);

    auto mark = Make("m"), front = Make("f"), end = Make("e");
    Node& small = Add(*root, "s", 0);
    small.AppendArrayElement(*mark, nullptr);
    small.AppendArrayElement(*front, nullptr);
    small.InsertArrayElement(*end, nullptr);
    EXPECT_EQ(Draw(small), "s[f m e]");
    EXPECT_THROW(array.InsertArrayElement(*Make("x"), mark.get()), OzrException);
    root->accepts = false;
    EXPECT_FALSE(small.InsertArrayElement(*Make("x"), mark.get()));
    EXPECT_EQ(manager.InsertElements(small, nullptr, 2), nullptr);
    EXPECT_EQ(Draw(small), "s[f m e]");
}

// Any order of operations leaves a tree whose counts free everything.
TEST_F(NodeTest, SurvivesRandomOperations) {
    std::mt19937 random(7);
    std::vector<NodeRef<>> held{NodeRef<>(root.get())};
    const auto pick = [&]() -> NodeRef<>& { return held[random() % held.size()]; };
    for (int step = 0; step < 20000; step++) {
        const NodeRef<> node = pick();
        switch (random() % 9) {
        case 0:
        case 1:
        case 2: { // dead branches are not built on
            auto child = Make("n" + std::to_string(random() % 20));
            manager.AttachChild(*node, *child, random() % 3 ? -1 : static_cast<int>(random() % 4));
            if (random() % 2) held.emplace_back(child.get());
            break;
        }
        case 3:
            if (node->Parent()) node->Parent()->RemoveChild(*node);
            break;
        case 4:
            if (node->IsArray()) manager.InsertElements(*node, node->FirstElement(), 1 + random() % 2);
            break;
        case 5:
            if (node->FirstElement() && node->IsArray()) node->RemoveArrayElement(*node->LastElement());
            break;
        case 6:
            if (OzrNode* child = node->FindChild("n" + std::to_string(random() % 20)))
                held.emplace_back(child);
            break;
        case 7:
            if (held.size() > 10) {
                std::swap(pick(), held.back());
                held.pop_back();
            }
            break;
        default:
            if (manager.CollectGarbage(0, random() % 2) > 3000) held.resize(1);
        }
    }
    held.clear();
    root = {};
    EXPECT_EQ(manager.CollectGarbage(0, true), 0u);
}

} // namespace
