/*
 * Assembles a C# program from top to bottom: hints, usings, the generated classes, then one static
 * class whose members come from the functions below. Parts are nested arrays of lines, with
 * `false` where a switch is off, and joinLines makes one text of them. In the program, Main calls
 * the fetch method, which builds one request and sends it again for each page. Values from the
 * context are finished literals already, so they are inserted without further quoting.
 */
import type { CodeTemplate, CodeTemplateContext } from './CodeTemplateContext';
import { asComments, indentLines, joinLines, type Lines } from './joinLines';

/** With the AWS SDK for .NET v3. */
export const csharp: CodeTemplate = context =>
  joinLines(
    context.comments && installHint(context),
    context.imports && imports(context),
    context.types && [context.types, ''],
    'namespace SorvantaGenerated',
    '{',
    `    public static class DynamoDb${context.methodName}`,
    '    {',
    ...indentLines(
      '        ',
      client(context),
      '',
      buildRequest(context),
      '',
      fetchFunction(context),
      context.example && example(context),
    ),
    '    }',
    '}',
    '',
  );

/**
 * The usage lines come without comment signs, which asComments adds. `tableName` brings its own
 * quotes, so the attribute reads `[DynamoDBTable("orders")]` for a table named orders. The hints
 * about classes appear only when types were generated.
 */
function installHint({ usage, types, tableName, methodName }: CodeTemplateContext): string[] {
  return asComments('//', [
    ...usage({ command: 'dotnet run', kind: 'program' }),
    'Make sure to have the AWS SDK for .NET DynamoDB package installed:',
    'dotnet add package AWSSDK.DynamoDBv2',
    ...(types
      ? [
          'The generated classes are deserialized with Newtonsoft.Json: dotnet add package Newtonsoft.Json',
          `Alternatively, give the class [DynamoDBTable(${tableName})] and its partition key [DynamoDBHashKey],`,
          `and read it with DynamoDBContext.From${methodName}Async of the object persistence model in place of the low-level client.`,
        ]
      : []),
  ]);
}

/**
 * C# wants the usings ahead of all type declarations, so they are placed before the generated
 * classes. Newtonsoft.Json is a package of its own: naming it without types would demand an
 * installation that the code has no use for.
 */
function imports({ types }: CodeTemplateContext): Lines {
  return [
    'using System;',
    'using System.Collections.Generic;',
    'using System.IO;',
    'using System.Threading.Tasks;',
    'using Amazon;',
    'using Amazon.DynamoDBv2;',
    'using Amazon.DynamoDBv2.DocumentModel;',
    'using Amazon.DynamoDBv2.Model;',
    types && 'using Newtonsoft.Json;',
    '',
  ];
}

/**
 * The client is a static field, so all calls share it. The SDK takes either ServiceURL or
 * RegionEndpoint, which is why only one of them is written; with an address, the region used for
 * signing has to be given separately.
 */
function client({ tableName, region, endpoint }: CodeTemplateContext): Lines {
  return [
    `private const string TableName = ${tableName};`,
    '',
    'private static readonly AmazonDynamoDBClient Client = new AmazonDynamoDBClient(new AmazonDynamoDBConfig',
    '{',
    endpoint
      ? // A database on the user's own machine keeps the tables of each region apart.
        [`    ServiceURL = ${endpoint},`, `    AuthenticationRegion = ${region},`]
      : `    RegionEndpoint = RegionEndpoint.GetBySystemName(${region}),`,
    '});',
  ];
}

function buildRequest(context: CodeTemplateContext): Lines {
  const { methodName, indexName, keyConditionExpression, filterExpression } = context;
  // Gives `false` for an empty list, because DynamoDB refuses an empty map. An entry such as
  // `"#n"` and `"total"` becomes the line `{ "#n", "total" },`.
  const map = (name: string, type: string, entries: readonly (readonly [string, string])[]) =>
    entries.length > 0 && [
      `        ${name} = new Dictionary<string, ${type}>`,
      '        {',
      ...entries.map(([key, value]) => `            { ${key}, ${value} },`),
      '        },',
    ];
  // In `TableName = TableName` the left side is the property of the request and the right side the
  // constant of the class. ScanIndexForward exists on QueryRequest alone, so `isDescending` must
  // come with a query.
  return [
    `private static ${methodName}Request BuildRequest(int limit)`,
    '{',
    `    return new ${methodName}Request`,
    '    {',
    '        TableName = TableName,',
    indexName && `        IndexName = ${indexName},`,
    keyConditionExpression && `        KeyConditionExpression = ${keyConditionExpression},`,
    filterExpression && `        FilterExpression = ${filterExpression},`,
    map('ExpressionAttributeNames', 'string', context.expressionAttributeNames),
    map('ExpressionAttributeValues', 'AttributeValue', context.expressionAttributeValues),
    context.isDescending && '        ScanIndexForward = false,',
    '        Limit = limit,',
    '    };',
    '}',
  ];
}

/**
 * Each round asks for what is still lacking: with a limit of 10 and 4 items so far, the next page
 * is limited to 6, so the list cannot grow past the limit. DynamoDB counts items before it filters
 * them, so a page may be empty and still have a successor. The loop checks the count before it
 * goes on, because a Limit of 0 would be refused.
 */
function fetchFunction(context: CodeTemplateContext): Lines {
  const { methodName, types, comments } = context;
  // This name has to be that of the outermost class in `types`.
  const item = types ? 'SorvantaGeneratedType' : 'Dictionary<string, AttributeValue>';
  return [
    comments && [
      '/// <summary>',
      '/// Fetches up to <paramref name="limit"/> items, following LastEvaluatedKey across pages.',
      '/// </summary>',
    ],
    `public static async Task<List<${item}>> ${methodName}Async(int limit)`,
    '{',
    '    var request = BuildRequest(limit);',
    `    var items = new List<${item}>();`,
    '    do',
    '    {',
    '        request.Limit = limit - items.Count;',
    call(context),
    types
      ? [
          comments && [
            '        // The document model turns the typed values of DynamoDB into plain JSON,',
            '        // from which Newtonsoft.Json makes the generated classes.',
          ],
          '        foreach (var item in response.Items)',
          '        {',
          '            var json = Document.FromAttributeMap(item).ToJson();',
          '            items.Add(JsonConvert.DeserializeObject<SorvantaGeneratedType>(json));',
          '        }',
        ]
      : '        items.AddRange(response.Items);',
    '        request.ExclusiveStartKey = response.LastEvaluatedKey;',
    '    } while (request.ExclusiveStartKey != null && request.ExclusiveStartKey.Count > 0 && items.Count < limit);',
    '    return items;',
    '}',
  ];
}

/**
 * Both forms leave a variable named `response`, which the lines after the call rely on. The
 * indentation is that of the loop body.
 */
function call({ method, methodName, errorHandling }: CodeTemplateContext): Lines {
  if (!errorHandling) return [`        var response = await Client.${methodName}Async(request);`];
  // Declared ahead of the `try`, since a variable from inside it would be out of reach afterwards.
  // `${method}` is filled in here, while `{TableName}` and `{error.Message}` are left for C# to
  // fill in at run time. The bare `throw` passes the error on with its stack trace.
  return [
    `        ${methodName}Response response;`,
    '        try',
    '        {',
    `            response = await Client.${methodName}Async(request);`,
    '        }',
    '        catch (AmazonDynamoDBException error)',
    '        {',
    `            Console.Error.WriteLine($"Failed to ${method} table {TableName}: {error.ErrorCode} - {error.Message}");`,
    '            throw;',
    '        }',
  ];
}

/**
 * The first argument is the limit if it is a whole number: "25" gives 25, while "abc" or nothing
 * gives 10. Main is not async, so it blocks on the task; GetResult throws the original exception,
 * not one wrapped in an AggregateException.
 */
function example({ methodName, types }: CodeTemplateContext): Lines {
  return [
    '',
    'public static void Main(string[] args)',
    '{',
    '    var limit = args.Length > 0 && int.TryParse(args[0], out var parsed) ? parsed : 10;',
    `    var items = ${methodName}Async(limit).GetAwaiter().GetResult();`,
    types
      ? '    Console.WriteLine(JsonConvert.SerializeObject(items, Formatting.Indented));'
      : [
          '    foreach (var item in items)',
          '    {',
          '        Console.WriteLine(Document.FromAttributeMap(item).ToJson());',
          '    }',
        ],
    '}',
  ];
}
