/*
 * Writes a Rust program around one async function that builds a client, sends the request and
 * returns the items or an SdkError. The `use` lines and the list of crates are worked out partly
 * from the generated types and the attribute values, so they have to change together with the code
 * that names them. Error handling decides only how the result is taken apart at the end, not the
 * signature.
 */
import type { CodeTemplate, CodeTemplateContext } from './CodeTemplateContext';
import { asComments, joinLines, type Lines } from './joinLines';

/** With the AWS SDK for Rust. */
export const rust: CodeTemplate = context =>
  joinLines(
    context.comments && [
      ...asComments('//', context.usage({ command: 'cargo run', kind: 'program' })),
      `// Dependencies: ${dependencies(context).join(', ')}`,
    ],
    context.imports && imports(context),
    `static TABLE_NAME: &str = ${context.tableName};`,
    context.types && ['', context.types],
    '',
    fetchFunction(context),
    context.example && example(context),
    '',
  );

/**
 * The text of the types decides on the last crate: serde_json is listed only if they mention
 * `serde_json::`.
 */
function dependencies({ types }: CodeTemplateContext): string[] {
  return [
    'aws-config, aws-sdk-dynamodb, tokio (features = ["full"])',
    ...(types ? ['serde (features = ["derive"]), serde_dynamo (features = ["aws-sdk-dynamodb+1"])'] : []),
    ...(types.includes('serde_json::') ? ['serde_json'] : []),
  ];
}

function imports({ method, methodName, types, expressionAttributeValues }: CodeTemplateContext): Lines {
  // Searches the Rust source of the values, not their kinds: a value written with `Blob::new(`
  // brings in the import of Blob.
  const uses = (name: string) => expressionAttributeValues.some(([, literal]) => literal.includes(name));
  // cleanGeneratedTypes removes lines that begin with `use `, so imports which such types need
  // have to be here. HashMap is wanted in three cases: in the return type when there are no types,
  // inside the types, or in a value built with `HashMap::from(`.
  return [
    'use aws_config::BehaviorVersion;',
    'use aws_sdk_dynamodb::config::Region;',
    'use aws_sdk_dynamodb::error::SdkError;',
    `use aws_sdk_dynamodb::operation::${method}::${methodName}Error;`,
    uses('Blob::new(') && 'use aws_sdk_dynamodb::primitives::Blob;',
    'use aws_sdk_dynamodb::types::AttributeValue;',
    'use aws_sdk_dynamodb::Client;',
    types && 'use serde_dynamo::aws_sdk_dynamodb_1::from_items;',
    (!types || types.includes('HashMap<') || uses('HashMap::from(')) && 'use std::collections::HashMap;',
    '',
  ];
}

function fetchFunction(context: CodeTemplateContext): Lines {
  const { method, methodName, region, endpoint, indexName, keyConditionExpression, filterExpression } = context;
  // Without types an item stays the raw map of attributes that the library returns. Both
  // plainResult and handledResult must yield a Vec of this type.
  const item = context.types ? 'SorvantaGeneratedType' : 'HashMap<String, AttributeValue>';
  // The builder takes one name or value per call, so each pair gets a line of its own. Optional
  // lines can drop out of a chain because the semicolon sits on the closing `.await`.
  return [
    `pub async fn ${method}(limit: i32) -> Result<Vec<${item}>, SdkError<${methodName}Error>> {`,
    '    let config = aws_config::defaults(BehaviorVersion::latest())',
    `        .region(Region::new(${region}))`,
    endpoint && `        .endpoint_url(${endpoint})`,
    '        .load()',
    '        .await;',
    '    let client = Client::new(&config);',
    '    let result = client',
    `        .${method}()`,
    '        .table_name(TABLE_NAME)',
    indexName && `        .index_name(${indexName})`,
    keyConditionExpression && `        .key_condition_expression(${keyConditionExpression})`,
    filterExpression && `        .filter_expression(${filterExpression})`,
    context.expressionAttributeNames.map(
      ([key, name]) => `        .expression_attribute_names(${key}.to_string(), ${name}.to_string())`,
    ),
    context.expressionAttributeValues.map(
      ([key, value]) => `        .expression_attribute_values(${key}.to_string(), ${value})`,
    ),
    context.isDescending && '        .scan_index_forward(false)',
    '        .limit(limit)',
    '        .send()',
    '        .await;',
    context.errorHandling ? handledResult(context) : plainResult(context),
    '}',
  ];
}

function plainResult({ types }: CodeTemplateContext): Lines {
  // The `?` passes an SdkError on to the caller. A response without items gives an empty Vec, but
  // items that do not fit the types make `expect` panic.
  return [
    '    let items = result?.items.unwrap_or_default();',
    types ? '    Ok(from_items(items).expect("failed to deserialize items"))' : '    Ok(items)',
  ];
}

function handledResult({ method, types }: CodeTemplateContext): Lines {
  // The function can return only an SdkError, so a failure to deserialize is printed and then
  // wrapped with construction_failure to fit. Unlike in plainResult, it reaches the caller as an
  // error instead of a panic.
  return [
    '    match result {',
    types
      ? [
          '        Ok(output) => from_items(output.items.unwrap_or_default()).map_err(|error| {',
          '            eprintln!("Failed to deserialize items: {:?}", error);',
          '            SdkError::construction_failure(error)',
          '        }),',
        ]
      : '        Ok(output) => Ok(output.items.unwrap_or_default()),',
    '        Err(error) => {',
    `            eprintln!("Failed to ${method} table {}: {:?}", TABLE_NAME, error);`,
    '            Err(error)',
    '        }',
    '    }',
  ];
}

function example({ method }: CodeTemplateContext): Lines {
  return [
    '',
    '#[tokio::main]',
    'async fn main() {',
    `    match ${method}(10).await {`,
    '        Ok(items) => println!("{:?}", items),',
    '        Err(error) => eprintln!("Error: {:?}", error),',
    '    }',
    '}',
  ];
}
