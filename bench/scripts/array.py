def run():
    n = 0
    for k in range(10):
        a = []
        for i in range(200000):
            a.append((i * 7919) % 200003)
        a.sort()
        for j in range(200000):
            n = n + a[j] % 3
    return n


print(run())
