def run():
    t = "the quick brown fox jumps over the lazy dog"
    n = 0
    for k in range(50000):
        for i in range(43):
            if t[i] == "o":
                n += 1
    return n


print(run())
