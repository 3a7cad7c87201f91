#include "fbxkit/geometry/layer_array_copies.h"

#include <gmock/gmock.h>

namespace fbxkit {
namespace {

using ::testing::ElementsAre;
using Status = FbxLayerDataArray::Status;

FbxLayerArray<int> MakeInts(std::initializer_list<int> values) {
    FbxLayerArray<int> array;
    array.Assign(std::span(values.begin(), values.size()));
    return array;
}

TEST(LayerDataArray, EditsSingleValues) {
    FbxLayerArray<int> array = MakeInts({1, 2, 3});
    const int seven = 7;
    EXPECT_EQ(array.InsertAt(0, &seven), 0);
    EXPECT_EQ(array.InsertAt(4, &seven), 4);
    EXPECT_EQ(array.InsertAt(6, &seven), -1);
    EXPECT_THAT(array, ElementsAre(7, 1, 2, 3, 7));
    EXPECT_EQ(array.Find(&seven), 0);
    int removed = 0;
    EXPECT_TRUE(array.RemoveAt(2, &removed));
    EXPECT_EQ(removed, 2);
    EXPECT_FALSE(array.RemoveAt(4, &removed));
    EXPECT_TRUE(array.SetLast(&removed));
    EXPECT_THAT(array, ElementsAre(7, 1, 3, 2));
}

TEST(LayerDataArray, InsertsItsOwnValueWhileItGrows) {
    FbxLayerArray<int> array = MakeInts({5, 6});
    for (int i = 0; i < 100; ++i) array.Append(array[0]);
    EXPECT_EQ(std::count(array.begin(), array.end(), 5), 101);
}

TEST(LayerDataArray, ReadsZeroOutsideAndRefusesToWriteThere) {
    FbxLayerArray<int> array = MakeInts({1});
    int value = 9;
    for (const int index : {-1, 1}) {
        value = 9;
        EXPECT_FALSE(array.GetAt(index, &value));
        EXPECT_EQ(value, 0);
        EXPECT_EQ(array.GetStatus(), Status::kIndexOutOfRange);
        EXPECT_FALSE(array.SetAt(index, &value));
        EXPECT_EQ(array.GetWritePointer(index), nullptr);
    }
}

TEST(LayerDataArray, RefusesValuesOfAnotherType) {
    FbxLayerArray<int> array = MakeInts({1});
    float value = 9;
    EXPECT_FALSE(array.GetAt(0, &value, FbxTypeCode::kFloat));
    EXPECT_EQ(value, 9) << "the buffer may be too small for the array's values";
    EXPECT_EQ(array.GetStatus(), Status::kTypeMismatch);
    EXPECT_EQ(array.Add(&value, FbxTypeCode::kFloat), -1);
    EXPECT_TRUE(array.Edit<float>().empty());
    static_cast<FbxLayerDataArray&>(array) = FbxLayerArray<double>();
    EXPECT_THAT(array, ElementsAre(1));
}

TEST(LayerDataArray, CopiesItsValuesIntoPlainArrays) {
    FbxLayerArray<FbxVec2> source;
    source.Append({1, 2});
    FbxDynArray<FbxVec2> copy{{3, 3}, {4, 4}};
    FbxLayerArrayCopyIndices(source, copy);
    ASSERT_EQ(copy.ItemCount(), 1);
    EXPECT_EQ(copy[0], FbxVec2(1, 2));

    FbxDynArray<FbxVec4> vectors{{1, 2, 3, 4}};
    FbxLayerArrayCopyVec4(source, vectors);
    EXPECT_TRUE(vectors.IsEmpty());
    EXPECT_EQ(source.GetStatus(), FbxLayerDataArray::Status::kTypeMismatch);
}

TEST(LayerDataArray, NewValuesAreZeroAlsoInUsedMemory) {
    FbxLayerArray<int> array = MakeInts({1, 2, 3, 4});
    EXPECT_TRUE(array.SetCount(1));
    EXPECT_TRUE(array.SetCount(3));
    EXPECT_THAT(array, ElementsAre(1, 0, 0));
    EXPECT_TRUE(array.Resize(5));
    EXPECT_THAT(array, ElementsAre(1, 0, 0, 0, 0));
    EXPECT_EQ(array.AddZeros(2), 5);
    EXPECT_FALSE(array.SetCount(-1));
    EXPECT_EQ(array.GetCount(), 7);
}

TEST(LayerDataArray, StaysAsItIsWhileSomebodyReads) {
    FbxLayerArray<int> array = MakeInts({1, 2});
    const int value = 3;
    const void* const values = array.LockRead();
    EXPECT_EQ(array.Add(&value), -1);
    EXPECT_FALSE(array.SetAt(0, &value));
    EXPECT_FALSE(array.Clear());
    EXPECT_EQ(array.LockWrite(), nullptr);
    EXPECT_EQ(array.GetStatus(), Status::kLockedForReading);
    EXPECT_EQ(values, array.data());
    array.UnlockRead();
    EXPECT_EQ(array.LockAndZero(), array.data());
    EXPECT_THAT(array, ElementsAre(0, 0));
}

TEST(LayerDataArray, GathersValuesOfEverySize) {
    const std::vector<std::int32_t> positions{2, 0, -1, 3, 2};
    FbxLayerArray<FbxVec4> vectors;
    vectors.Assign(std::vector<FbxVec4>{{1, 0, 0, 0}, {2, 0, 0, 0}, {3, 0, 0, 4}});
    EXPECT_TRUE(vectors.Gather(positions));
    std::vector<double> sums;
    for (const FbxVec4& vector : vectors) sums.push_back(vector.x + vector.w);
    EXPECT_THAT(sums, ElementsAre(7, 1, 0, 0, 7));

    FbxLayerArray<bool> flags;
    flags.Append(false);
    flags.Append(false);
    flags.Append(true);
    EXPECT_TRUE(flags.Gather(positions));
    EXPECT_THAT(flags, ElementsAre(true, false, false, false, true));
}

}  // namespace
}  // namespace fbxkit
